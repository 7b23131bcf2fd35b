import type { EnvironmentInfo, LogExportAnswer } from '../../common/diagnostics.ts';
import { later } from '../rows.ts';

export const diagnostics = {
  diagnostics: {
    exportLogs: later.request<() => LogExportAnswer>(),
    getEnvironmentInfo: later.request<() => EnvironmentInfo>(),
    relaunch: later.request<() => void>(),
    openDevTools: later.request<() => void>(),
  },
};
