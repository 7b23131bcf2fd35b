// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { startI18n } from '../../i18n/language.ts';
import { routineEntry } from '../models.ts';
import { cardView } from './directory-views.ts';
import { SidekickCard, type SidekickControls } from './sidekick-card.tsx';

beforeAll(() => {
  vi.stubGlobal('zelu', { i18n: { setLanguage: async () => {} } });
  startI18n();
  Element.prototype.scrollIntoView = () => {};
});
afterEach(cleanup);

function draw(fields: Partial<RoutineEntry>, controls: Partial<SidekickControls> = {}) {
  const sidekick = routineEntry(RoutineEntry.create({ id: 'r', name: 'Digest', status: 'active', ...fields }));
  const card = cardView(sidekick, { key: 'sidekick.detail.createdOn', at: 0, locale: 'en-US' });
  const doNothing = { saving: false, onOpen() {}, onEdit() {}, onDelete() {}, onChangeStatus() {} };
  render(<SidekickCard card={card} controls={{ ...doNothing, ...controls }} />);
}
const menuButton = () => screen.queryByRole<HTMLButtonElement>('button', { name: 'More actions for Digest' });
const toggle = () => screen.getByRole<HTMLButtonElement>('switch', { name: 'Turn Digest on or off' });

it.each<[string, Partial<SidekickControls>, string[]]>([
  ['no sharing', {}, ['Edit with Zelu', 'Delete']],
  ['sharing', { onShare() {}, onStopSharing() {}, shared: new Set() }, ['Edit with Zelu', 'Share', 'Delete']],
  ['a link', { onStopSharing() {}, shared: new Set(['r']) }, ['Edit with Zelu', 'Stop sharing', 'Delete']],
])('with %s, its menu has what can be done', async (_, controls, labels) => {
  draw({}, controls);
  fireEvent.keyDown(menuButton() as HTMLElement, { key: 'Enter' });
  expect((await screen.findAllByRole('menuitem')).map((item) => item.textContent)).toEqual(labels);
});

it('can’t be changed while a change is stored, and one that is built in never has a menu', () => {
  draw({}, { saving: true });
  expect([menuButton()?.disabled, toggle().disabled]).toEqual([true, true]);
  cleanup();
  draw({ isBuiltin: true });
  expect([menuButton(), toggle().disabled]).toEqual([null, false]);
});
