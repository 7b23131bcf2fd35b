import { beforeEach, expect, it, vi } from 'vitest';
import * as backend from '../../platform/native/backend.ts';
import { attachPermissionCards, type PermissionCard, startPermissionGuide } from './permission-overlays.ts';

vi.mock('../../platform/native/backend.ts');
const native = vi.mocked(backend);
beforeEach(() => vi.resetAllMocks());

const OPTIONS = { panel: 'accessibility', appPath: '/zelu', appName: 'Zelu', title: 'Allow' } as const;

it('lets only the newest guide report and stop', () => {
  const seen: string[] = [];
  const start = (name: string) => {
    const guide = startPermissionGuide(OPTIONS, ({ kind }) => seen.push(`${name} ${kind}`));
    const tell = native.startPermissionGuide.mock.lastCall![5];
    return { guide, tell: (kind: string) => tell(null, { kind }) };
  };
  const old = start('old');
  const current = start('new');
  old.tell('ready');
  old.guide.stop();
  expect(native.stopPermissionGuide).not.toHaveBeenCalled();
  for (const kind of ['ready', 'other', 'dismissed', 'ready']) current.tell(kind);
  current.guide.stop();
  expect(seen).toEqual(['new ready', 'new dismissed']);
  expect(native.stopPermissionGuide).not.toHaveBeenCalled();
});

it('hands over cards flat, and nothing once they are detached', () => {
  const seen: unknown[] = [];
  const cards = attachPermissionCards('window', (event) => seen.push(event));
  const tell = native.attachPermissionCards.mock.lastCall![1];
  const card = { panel: 'accessibility', title: 'Mouse', granted: false } as PermissionCard;
  const state = { cards: [{ ...card, slot: { x: 10, y: 20, width: 300, height: 64 } }], visible: true, interactive: true, fadeMs: 5 };
  cards.update(state);
  expect(native.updatePermissionCards).toHaveBeenCalledWith([{ ...card, x: 10, y: 20, width: 300, height: 64 }], true, true, 5);
  tell(null, { kind: 'action', panel: 'accessibility' });
  tell(null, { kind: 'action', panel: 'camera' });
  tell(null, { kind: 'hover', panel: 'accessibility' });
  cards.detach(0);
  cards.detach(0);
  cards.update(state);
  tell(null, { kind: 'action', panel: 'accessibility' });
  expect(seen).toEqual([{ kind: 'action', panel: 'accessibility' }]);
  expect([native.detachPermissionCards, native.updatePermissionCards].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});
