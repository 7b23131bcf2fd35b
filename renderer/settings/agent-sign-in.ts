/** Why an outside agent could not be signed in, in the words of its dialog. */
export const ERROR_KEY = {
  expired: 'settings.mcp.agents.signIn.expired',
  closed: 'settings.mcp.featureClosed',
  'rate-limited': 'settings.mcp.agents.enterCode.rateLimited',
  failed: 'settings.mcp.agents.enterCode.failed',
} as const;
