const { debug, error, info, log, warn } = console;

/** The console as it was before its capture. The logs report their own failures only here, so that none comes back to them. */
export const plainConsole = { debug, error, info, log, warn };
