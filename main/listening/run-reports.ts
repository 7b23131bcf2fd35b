import { LifecycleReports } from './lifecycle-reports.ts';

/** Where listening tells what its reports need of it. */
export const runReports = new LifecycleReports();
