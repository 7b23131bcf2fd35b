import { expect, it } from 'vitest';
import { decodeZeluPreloadState, encodeZeluPreloadState, type ZeluPreloadState } from './preload-state.ts';

const state = {
  app: {
    name: 'Zelu',
    platform: 'linux',
    version: '',
    edition: 'production',
    buildInfo: { version: '', commitHash: 'unknown', status: 'unknown' },
    hasGraphicsCard: false,
  },
  appearance: { theme: ' Dark ' },
  config: { apiBaseUrl: '', agentApiBaseUrl: '', deviceId: '', storageScopeId: 'größe 大' },
  debugBridge: { enabled: false },
  capabilities: { platform: 'linux', capabilities: [] },
} as unknown as ZeluPreloadState;

it('hands the state over unchanged; the first argument counts', () => {
  const other = encodeZeluPreloadState({ ...state, debugBridge: { enabled: true } });
  expect(decodeZeluPreloadState(['--other', encodeZeluPreloadState(state), other])).toEqual(state);
});

it.each<[string, object]>([
  ['two platforms', { capabilities: { platform: 'darwin', capabilities: [] } }],
  ['a capability record', { capabilities: { platform: 'linux', capabilities: {} } }],
  ['an unknown theme', { appearance: { theme: 'night' } }],
  ['an unknown build status', { app: { ...state.app, buildInfo: { version: '', commitHash: '', status: 'modified' } } }],
  ['an unknown edition', { app: { ...state.app, edition: 'nightly' } }],
  ['a missing address', { config: { ...state.config, apiBaseUrl: undefined } }],
  ['a debug switch as text', { debugBridge: { enabled: 'false' } }],
])('refuses %s', (_, change) => {
  expect(decodeZeluPreloadState([encodeZeluPreloadState({ ...state, ...change })])).toBeNull();
});

it.each([[[]], [['--zelu-preload-state=%']], [['--zelu-preload-state={']], [['--zelu-preload-state=null']]])(
  'answers nothing for %j',
  (words) => {
    expect(decodeZeluPreloadState(words)).toBeNull();
  },
);
