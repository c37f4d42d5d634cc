// The precompiled header view_headers.h needs a source file.
