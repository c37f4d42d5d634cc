// The precompiled header test_headers.h needs a source file.
