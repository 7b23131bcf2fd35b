// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ModuleEvents } from '../../../common/agent-events.ts';
import type { JsonRecord } from '../../../common/loose-values.ts';
import { broken, CARD_COMPONENTS } from '../../../tests/support/card-components.ts';
import { announceAccountChange } from '../../store.ts';
import { loadMarkdownRenderer } from '../markdown/markdown.tsx';
import { AgentCard } from './agent-card.tsx';
import type { CardAction, CardContext, CardFormValues } from './card-context.ts';
import { COMPONENT_TYPES } from './components/generated-component.tsx';
import { markCardFormSent } from './forms/use-card-form-values.ts';
import { agentCardToLocal } from './model/local-card.ts';

let tellOfCard: (event: ModuleEvents['card']) => void = () => {};
vi.stubGlobal('zelu', { events: { onCard: (listener: typeof tellOfCard) => (tellOfCard = listener) } });
const pressed: CardAction[] = [];
const onAction: CardContext['onAction'] = (_, action) => pressed.push(action);

beforeEach(async () => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  pressed.length = 0;
  announceAccountChange();
  await loadMarkdownRenderer();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const cardOf = (content: JsonRecord) => agentCardToLocal({ cardId: 'a', type: 'GenericCard', ...content }, '1', 0);
const draw = (content: JsonRecord, ctx: CardContext = {}, busy = false) =>
  render(<AgentCard card={cardOf(content)} ctx={{ onAction, ...ctx }} busy={busy} />);
const drawComponent = (type: string, props: JsonRecord, more: JsonRecord = {}) =>
  draw({ components: [{ type, props, fallbackText: 'Nothing to see', ...more }] }).container;
const isFallback = (drawn: HTMLElement) => drawn.querySelector('[data-card-component=fallback]') !== null;

/** They have something to show whatever their data is. */
const ALWAYS = new Set(
  'ProgressBar Link ReferenceItem Pdf Doc Sheet Note Slide Email Calendar Unavailable StorePin AudioPlayer Product'.split(' '),
);

it('knows as many components as there are', () => {
  expect(Object.keys(CARD_COMPONENTS)).toEqual(Object.keys(COMPONENT_TYPES));
  expect(Object.keys(COMPONENT_TYPES)).toHaveLength(33);
});

it.each(Object.entries(CARD_COMPONENTS))('draws %s, and its fallback where the data leaves nothing', (type, props) => {
  expect(isFallback(drawComponent(type, props))).toBe(false);
  for (const unusable of [{}, broken(props)]) expect(isFallback(drawComponent(type, unusable))).toBe(!ALWAYS.has(type));
});

it.each([
  ['Text', { text: '', snippet: 'A' }, 'Nothing to see'],
  ['Text', { markdown: '**b**', spans: [{ text: 'a', bold: true }] }, 'a'],
  ['text', { text: 'a' }, 'Nothing to see'],
  ['QuoteExcerpt', { quote: 'a', timestamp: 'May 2' }, 'a— May 2'],
  ['NumberedList', { items: [0, 1, 1, 0, 1].map((indent) => ({ text: 'x', indent })) }, '1.xa.xb.x2.xa.x'],
  ['NumberedList', { items: ['x', { text: 'x', marker: 'iv.' }, { text: '', children: ['y'] }] }, '1.xiv.x3.a.y'],
  ['BulletedList', { items: '["1","2","3","4","5","6","7","8"]' }, '123456'],
  ['StepProgress', { steps: ['a', 'b', 'c'], current: 9 }, 'abc'],
  ['ReferenceItem', { title: 'a', url: 'zelu://todo' }, '🔗a'],
  ['Link', { url: 'https://www.example.com/a' }, '🔗https://www.example.com/aexample.com'],
  ['StorePin', { name: 'a', rating: 4.5, distance: '1 km' }, '🏬a⭐ 4.5 · 1 km'],
  ['DiffHighlight', { segments: [{ op: 'add', text: 'a' }, { kind: 'remove', text: 'b' }, { text: 'c' }] }, 'abc'],
  ['Pdf', { title: 'Report' }, 'Report.pdf'],
  ['Doc', { title: 'Plan', fileType: '.DOCX' }, 'Plan.docx'],
  ['Doc', { title: 'Plan', fileType: 'two words' }, 'Plan'],
])('reads %s %j', (type, props, text) => {
  expect(drawComponent(type, props).textContent).toBe(text);
});

it('runs the action of a component as a whole, but not for the links in it', () => {
  drawComponent('Text', { spans: [{ text: 'plan', link: 'https://example.com' }, { text: ' and more' }] }, { action: 'open-plan' });
  fireEvent.click(screen.getByText('plan'));
  expect(pressed).toEqual([]);
  fireEvent.click(screen.getByText(/and more/));
  expect(pressed).toEqual([{ action: 'open-plan', label: 'Text', raw: {} }]);
});

it('never loads a picture whose address isn’t safe', () => {
  const { container } = draw({ components: [{ type: 'ImageOneUp', props: { images: [{ url: 'file:///etc/passwd' }] } }] });
  expect([container.querySelector('img'), container.querySelector('[data-image-fallback]') !== null]).toEqual([null, true]);
});

it('draws no more of an endless list than anybody would read', () => {
  const items = Array.from({ length: 200_000 }, (_, index) => index);
  const listed = [{ items }, { items: [{ text: 'All', children: items }] }].map(
    (props) => drawComponent('BulletedList', props, { displayLimits: { maxItems: 1e9 } }).querySelectorAll('li').length,
  );
  expect(listed).toEqual([100, 100]);
  expect(isFallback(drawComponent('ChartBar', { series: items }))).toBe(false);
});

// Forms

const FORM = {
  fields: [
    {
      id: 'when',
      label: 'When?',
      required: true,
      options: [
        { id: 'now', label: 'Now' },
        { id: 'other', label: 'Other', input: {} },
      ],
    },
    { id: 'note', label: 'Note', mode: 'text' },
  ],
};
const CTA = {
  buttons: [
    { label: 'Send', action: 'send' },
    { label: 'Skip', action: 'skip' },
  ],
};
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const note = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Note' });
const write = (field: HTMLElement, value: string) => fireEvent.change(field, { target: { value } });

it('sends what was filled in, and needs what is required for its first button only', () => {
  draw({ form: FORM, cta: CTA });
  expect([button('Send').disabled, button('Skip').disabled]).toEqual([true, false]);
  fireEvent.click(screen.getByRole('radio', { name: 'Other' }));
  write(screen.getByRole('textbox', { name: 'Other' }), 'Friday at 3');
  fireEvent.click(screen.getByRole('radio', { name: 'Other' }));
  fireEvent.click(button('Send'));
  expect(pressed).toMatchObject([{ action: 'send', label: 'Send', form: { when: { id: 'other', text: 'Friday at 3' } } }]);
});

it.each([
  [
    ['primary', 'primary'],
    ['primary', 'secondary'],
  ],
  [
    [undefined, 'primary'],
    ['secondary', 'primary'],
  ],
  [
    ['destructive', undefined],
    ['destructive', 'secondary'],
  ],
])('lets one button at most stand out: %j', (variants, drawn) => {
  draw({ cta: { buttons: variants.map((variant, index) => ({ label: `${index}`, action: 'a', variant })) } });
  expect(screen.getAllByRole('button').map(({ dataset }) => dataset.variant)).toEqual(drawn);
});

it('keeps what was typed by account, chat and card, above what the service saved and however late that comes', async () => {
  let resolve: (values: CardFormValues) => void = () => {};
  const loadCardFormState = () => new Promise<CardFormValues>((done) => (resolve = done));
  const ctx = { chatId: 1, loadCardFormState };
  const first = draw({ form: FORM }, ctx);
  write(note(), 'mine');
  await act(async () => resolve({ note: 'saved', when: 'now', unknown: 'x' }));
  expect([note().value, screen.getByRole('radio', { name: 'Now' }).ariaChecked]).toEqual(['mine', 'true']);
  first.unmount();
  draw({ form: FORM }, { ...ctx, chatId: 2 }).unmount();
  const second = draw({ form: FORM }, ctx);
  expect(note().value).toBe('mine');

  markCardFormSent(1, 'a');
  expect(note().value).toBe('mine');
  second.unmount();
  draw({ form: FORM }, ctx);
  expect(note().value).toBe('mine');
  await act(async () => resolve({ note: 'from another window' }));
  expect(note().value).toBe('from another window');
  write(note(), 'mine again');
  act(announceAccountChange);
  expect(note().value).toBe('from another window');
});

it('shows what the user answers in another window', async () => {
  const answers = ['', 'there'];
  draw({ form: FORM }, { loadCardFormState: async () => ({ note: answers.shift() }) });
  await act(async () => {});
  expect(note().value).toBe('');
  const formSubmitted = { chatId: '1', cardId: 'a', formJson: '{}' };
  await act(async () => tellOfCard({ kind: { $case: 'formSubmitted', formSubmitted } } as ModuleEvents['card']));
  expect(note().value).toBe('there');
});

it('turns itself off when its time is over', () => {
  vi.useFakeTimers({ now: 1_000_000_000_000 });
  draw({ form: { ...FORM, expiresAt: 1_000_000_010 }, cta: CTA });
  act(() => void vi.advanceTimersByTime(9000));
  expect([note().disabled, button('Skip').disabled]).toEqual([false, false]);
  vi.setSystemTime(1_000_000_020_000);
  fireEvent.click(button('Skip'));
  write(note(), 'late');
  expect([pressed, note().value]).toEqual([[], '']);
  act(() => void vi.advanceTimersByTime(2000));
  expect([note().disabled, button('Skip').disabled]).toEqual([true, true]);
});

it('sends the chosen options in the order of their choice', () => {
  const options = ['a', 'b', 'c'].map((id) => ({ id }));
  const cta = { ...CTA, selection: { mode: 'multi', required: true, options } };
  const { rerender } = draw({ cta });
  expect(button('Send').disabled).toBe(true);
  for (const id of ['c', 'a', 'b', 'a']) fireEvent.click(button(id));
  rerender(<AgentCard card={cardOf({ cta: { ...cta, selection: { ...cta.selection, options: options.slice(1) } } })} ctx={{ onAction }} />);
  fireEvent.click(button('Send'));
  expect(pressed).toEqual([{ action: 'send', label: 'Send', variant: undefined, selection: ['c', 'b'], raw: {} }]);
});

it('shows files that come alone without a card', () => {
  const files = [
    { type: 'Pdf', props: { title: 'a' } },
    { type: 'Note', props: { title: 'b' } },
  ];
  const frames = (content: JsonRecord) => draw(content, { standaloneFile: true }).container.querySelectorAll('article').length;
  expect([frames({ components: files }), frames({ components: files, shell: { headline: 'c' } })]).toEqual([0, 1]);
});

it('has its frame from the first moment, also where files come before the rest', () => {
  const components = ['Pdf', 'Pdf', 'Text'].map((type) => ({ type, props: { title: type } }));
  const place = document.createElement('div');
  const root = createRoot(place);
  flushSync(() => root.render(<AgentCard card={cardOf({ components })} ctx={{ standaloneFile: true }} />));
  expect(place.querySelectorAll('article')).toHaveLength(1);
  act(() => root.unmount());
});
