import { LifecycleReports } from './lifecycle-reports.ts';

/** The reports of this device's runs. All parts of listening tell them what they need to know. */
export const runReports = new LifecycleReports();
