// Exists to be compiled with view_headers.h.
