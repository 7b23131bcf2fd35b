import { type ThemePreference, toThemePreference } from './theme.ts';

/** What every page knows before its first script runs. The main process fixes it when the window is created. */
export interface ZeluPreloadState {
  readonly app: {
    readonly name: string;
    readonly platform: string;
    readonly version: string;
    readonly edition: 'production' | 'dev';
    readonly buildInfo: BuildInfo;
    /** Without a graphics card, the processor has to draw what pages draw by themselves. */
    readonly hasGraphicsCard: boolean;
  };
  readonly appearance: { readonly theme: ThemePreference };
  readonly config: {
    readonly apiBaseUrl: string;
    readonly agentApiBaseUrl: string;
    readonly deviceId: string;
    readonly storageScopeId: string;
  };
  readonly debugBridge: { readonly enabled: boolean };
  readonly capabilities: CapabilitySummary;
}

export interface BuildInfo {
  readonly version: string;
  readonly commitHash: string;
  readonly status: 'clean' | 'dirty' | 'unknown';
}

export interface CapabilitySummary {
  readonly platform: string;
  readonly capabilities: readonly { readonly id: string; readonly status: string; readonly reason: string }[];
}

export const zeluPreloadStateArgumentPrefix = '--zelu-preload-state=';

export function encodeZeluPreloadState(state: ZeluPreloadState): string {
  return zeluPreloadStateArgumentPrefix + encodeURIComponent(JSON.stringify(state));
}

/** The state from a page's process arguments, or null when there is none that can be used. */
export function decodeZeluPreloadState(processArguments: readonly string[]): ZeluPreloadState | null {
  const argument = processArguments.find((text) => text.startsWith(zeluPreloadStateArgumentPrefix));
  if (argument === undefined) return null;
  try {
    const state: unknown = JSON.parse(decodeURIComponent(argument.slice(zeluPreloadStateArgumentPrefix.length)));
    return isZeluPreloadState(state) ? state : null;
  } catch {
    return null;
  }
}

type Loose = Readonly<Record<string, unknown>>;
const isObject = (value: unknown): value is Loose => typeof value === 'object' && value !== null;
const areTexts = (record: Loose, ...names: string[]) => names.every((name) => typeof record[name] === 'string');

export function isZeluPreloadState(value: unknown): value is ZeluPreloadState {
  if (!isObject(value)) return false;
  const { app, appearance, config, debugBridge, capabilities } = value;
  return (
    isObject(app) &&
    isObject(config) &&
    isObject(debugBridge) &&
    areTexts(app, 'name', 'platform', 'version') &&
    (app.edition === 'production' || app.edition === 'dev') &&
    typeof app.hasGraphicsCard === 'boolean' &&
    isObject(app.buildInfo) &&
    areTexts(app.buildInfo, 'version', 'commitHash') &&
    ['clean', 'dirty', 'unknown'].includes(app.buildInfo.status as string) &&
    isObject(appearance) &&
    isObject(capabilities) &&
    toThemePreference(appearance.theme) !== null &&
    areTexts(config, 'apiBaseUrl', 'agentApiBaseUrl', 'deviceId', 'storageScopeId') &&
    typeof debugBridge.enabled === 'boolean' &&
    capabilities.platform === app.platform &&
    Array.isArray(capabilities.capabilities)
  );
}
