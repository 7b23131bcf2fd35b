import { LifecycleReports } from './lifecycle-reports.ts';

/** Where listening tells what its reports and audio clips need of it. The clips haven't been built yet; they will take their functions over. */
export const runReports = Object.assign(new LifecycleReports(), {
  // The clip that the user takes out of the session
  /** Keeps what has been recorded of it. */
  finishClip(): void {},
  discardClip(): void {},
  resetClip(): void {},
});
