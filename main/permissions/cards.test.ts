import * as v from 'valibot';
import { expect, it, vi } from 'vitest';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { PageCard } from '../../common/permissions.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { PermissionCardEvent } from '../native/permission-overlays.ts';
import { CardsUpdateSchema, PermissionCardsHost } from './cards.ts';
import { toAppKitScreenFrame } from './frames.ts';

const texts = { title: 'a', detail: 'b', actionLabel: 'c', grantedLabel: 'd' };
const card: PageCard = { id: 'fullDiskAccess', ...texts, granted: false, slot: { x: 1, y: 2, width: 3, height: 4 } };
const update = { cards: [card], visible: true, interactive: true };

function openPage() {
  const ends = new Listeners<[]>(() => {});
  const push = vi.fn();
  const page = { window: { push }, ended: false, onEnd: (listener: () => void) => ends.add(listener) } as unknown as PageDocument;
  return { page, push, end: () => ends.emit() };
}

function setUp() {
  const [handle, tell] = [{ update: vi.fn(), detach: vi.fn() }, [] as ((event: PermissionCardEvent) => void)[]];
  const host = new PermissionCardsHost({
    attach: (_, onEvent) => {
      tell.push(onEvent);
      return handle;
    },
    iconFor: () => new Uint8Array(1),
  });
  return { host, tell, ...handle };
}

it('hands the cards on for one page at a time, and tells that page alone what happens to them', () => {
  const { host, tell, update: hand, detach } = setUp();
  const [first, second] = [openPage(), openPage()];
  host.update(first.page, update);
  host.update(first.page, update);
  expect(hand.mock.lastCall).toMatchObject([{ cards: [{ panel: 'full-disk-access', slot: card.slot }], visible: true, fadeMs: 200 }]);
  host.update(second.page, update);
  expect(detach).toHaveBeenCalledTimes(1);
  tell[1]?.({ kind: 'action', panel: 'full-disk-access' });
  expect([first.push.mock.calls, second.push.mock.calls]).toEqual([
    [],
    [['permissions.onCardEvent', { id: 'fullDiskAccess', kind: 'action' }]],
  ]);
  host.clear(first.page);
  first.end();
  expect(detach).toHaveBeenCalledTimes(1);
  second.end();
  expect(detach).toHaveBeenCalledTimes(2);
});

it.each<[string, object]>([
  ['two cards of one permission', { cards: [card, card] }],
  ['a card that there is none of', { cards: [card, { ...card, id: 'systemAudio' }] }],
  ['a slot without width', { cards: [{ ...card, slot: { ...card.slot, width: 0 } }] }],
  ['no visibility', { visible: undefined }],
])('refuses an update with %s', (_, fields) => {
  expect([v.is(CardsUpdateSchema, update), v.is(CardsUpdateSchema, { ...update, ...fields })]).toEqual([true, false]);
});

it('counts places on the screen from the bottom left', () => {
  const content = { x: 100, y: 50, width: 800, height: 600 };
  expect(toAppKitScreenFrame({ x: 10, y: 20, width: 30, height: 40 }, content, 1000)).toEqual({ x: 110, y: 890, width: 30, height: 40 });
});
