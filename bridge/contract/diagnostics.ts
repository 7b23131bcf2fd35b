import type { EnvironmentInfo, LogExportAnswer } from '../../common/diagnostics.ts';
import { request } from '../rows.ts';

export const diagnostics = {
  diagnostics: {
    exportLogs: request<() => LogExportAnswer>(),
    getEnvironmentInfo: request<() => EnvironmentInfo>(),
    /** False when Zelu goes on running. */
    relaunch: request<() => boolean>(),
    openDevTools: request<() => void>(),
  },
};
