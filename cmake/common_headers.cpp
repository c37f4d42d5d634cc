// Exists so that the precompiled headers have a library of their own.
