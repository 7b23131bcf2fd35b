const NIGHTLY_VERSION = /-nightly\.\d{8}(\.\d+)?$/;

/** Whether this is a build for those who try out what isn't released yet. */
export function shellIsNightlyOrDev(): boolean {
  const app = window.zelu?.app;
  return app?.edition === 'dev' || NIGHTLY_VERSION.test(app?.version ?? '');
}
