// A package that has nothing to register.
