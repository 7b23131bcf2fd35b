/** Without a locale, Chromium crashes at names of files that aren't ASCII. */
const LOCALE = ['LC_ALL', 'LC_CTYPE', 'LANG'].some((name) => process.env[name]) ? {} : { LC_CTYPE: 'C.UTF-8' };

/** What a program that the application starts inherits. The application's own variables hold the secret of the local service. */
export const programEnvironment = (): NodeJS.ProcessEnv => ({
  ...Object.fromEntries(Object.entries(process.env).filter(([name]) => !name.startsWith('ZELU_'))),
  ...LOCALE,
});
