const NIGHTLY_VERSION = /-nightly\.\d{8}(\.\d+)?$/;

/** Whether this is a nightly or a development build, which show what isn't released yet. */
export function shellIsNightlyOrDev(): boolean {
  const app = window.zelu?.app;
  return app?.edition === 'dev' || NIGHTLY_VERSION.test(app?.version ?? '');
}
