type Level = 'debug' | 'info' | 'warn' | 'error';
type Writer = (message: string, ...details: unknown[]) => void;

export type Logger = Readonly<Record<Level, Writer>>;

/** Looks the console's writer up at each call, so that a console that is captured later gets these lines, too. */
const CONSOLE_METHOD: Readonly<Record<Level, Writer>> = {
  debug: (...line) => console.debug(...line),
  info: (...line) => console.info(...line),
  warn: (...line) => console.warn(...line),
  error: (...line) => console.error(...line),
};

export function createLogger(namespace: string): Logger {
  const writer =
    (level: Level): Writer =>
    (message, ...details) =>
      CONSOLE_METHOD[level](`[zelu:${namespace}] ${message}`, ...details);
  return { debug: writer('debug'), info: writer('info'), warn: writer('warn'), error: writer('error') };
}
