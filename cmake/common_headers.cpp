// The precompiled headers need a source file, so that they can have a library of their own.
