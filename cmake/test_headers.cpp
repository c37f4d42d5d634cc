// Exists to be compiled with test_headers.h.
