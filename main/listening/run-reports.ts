import { LifecycleReports } from './lifecycle-reports.ts';

/** Where all of listening tells what its reports need. */
export const runReports = new LifecycleReports();
