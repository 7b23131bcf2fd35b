/** Every group of the settings' controls while nothing happens. A page lays its own groups over these, each as a whole. */
export const READ_ONLY_CONTROLS = {
  profile: { busy: null },
  permissions: { requestingMicrophone: false },
  system: { savingKey: null, savingDesktopPreferences: [] },
  diagnostics: { runningNetworkDiagnostics: false },
  devices: { busySessionId: null, loggingOutOthers: false },
  connectors: { busyName: null, authorizingName: null },
  dictionary: { query: '', sourceFilter: 'all', busyTermId: null, busyAction: null },
  mcp: { busyKeyId: null, creating: false },
  privacy: {},
  support: {},
} as const;
