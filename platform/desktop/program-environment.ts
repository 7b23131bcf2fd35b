/** What a program that the application starts inherits. The application's own variables hold the secret of the local service. */
export const programEnvironment = (): NodeJS.ProcessEnv =>
  Object.fromEntries(Object.entries(process.env).filter(([name]) => !name.startsWith('ZELU_')));
