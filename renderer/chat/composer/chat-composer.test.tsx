// @vitest-environment jsdom

import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import type { SkillItem } from '../../workspace/chat-records.ts';
import { ChatComposer, type ChatComposerProps } from './chat-composer.tsx';
import type { RoutineItem } from './mentions.ts';

beforeAll(() => {
  startI18n();
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  Element.prototype.checkVisibility = () => true;
});
afterEach(cleanup);

const nothing = () => {};
const IDLE = {
  ...{ draft: '', nextText: '', canSend: true, attachments: [], attachmentsFull: false, showStop: false, onNextTextChange: nothing },
  ...{ onDraftChange: nothing, onPickFiles: nothing, onRemoveAttachment: nothing, onStop: nothing, onSubmit: nothing },
};
const textbox = () => screen.getByRole<HTMLTextAreaElement>('textbox');

it('shows a sent text no longer while the chat takes it, and again when it was refused', () => {
  const composer = (draft: string, submitting: boolean) => <ChatComposer {...IDLE} {...{ draft, submitting, canSend: !submitting }} />;
  const { rerender } = render(composer('Call Anna', false));
  fireEvent.keyDown(textbox(), { key: 'Enter' });
  rerender(composer('Call Anna', true));
  expect(textbox().value).toBe('');
  rerender(composer('Call Anna', false));
  expect(textbox().value).toBe('Call Anna');
  // A message from elsewhere is on its way.
  rerender(composer('Call Tom', true));
  expect(textbox().value).toBe('Call Tom');
});

/** Keeps what is written while the message is on its way. */
function Sending(props: Partial<ChatComposerProps>) {
  const [nextText, onNextTextChange] = useState('');
  return <ChatComposer {...IDLE} {...props} {...{ nextText, onNextTextChange }} />;
}

it.each([
  ['', 'And Tom'],
  ['Call Anna', 'Call Anna\nAnd Tom'],
])('keeps what is typed while a message is on its way, also when that returns: "%s"', (returned, expected) => {
  const onDraftChange = vi.fn();
  const composer = (draft: string, submitting: boolean) => <Sending {...{ draft, submitting, onDraftChange, busy: submitting }} />;
  const { rerender } = render(composer('Call Anna', false));
  fireEvent.keyDown(textbox(), { key: 'Enter' });
  rerender(composer('Call Anna', true));
  fireEvent.change(textbox(), { target: { value: 'And Tom' } });
  expect([textbox().value, textbox().readOnly, onDraftChange.mock.calls]).toEqual(['And Tom', false, []]);
  rerender(composer(returned, false));
  expect(onDraftChange.mock.calls).toEqual([[expected]]);
});

const SKILLS: SkillItem[] = [
  { id: 's1', title: 'Find', command: '/find' },
  { id: 's2', title: 'To-dos', command: '/todos' },
];
const ROUTINES: RoutineItem[] = [{ id: 'r1', title: 'Morning briefing' }];

/** Keeps what is written, as a conversation does. */
function Host(props: Partial<ChatComposerProps>) {
  const [draft, setDraft] = useState('');
  const [skill, selectSkill] = useState<SkillItem | null>(null);
  const [routine, selectRoutine] = useState<RoutineItem | null>(null);
  return (
    <>
      <ChatComposer
        {...IDLE}
        draft={draft}
        onDraftChange={setDraft}
        skills={{ items: SKILLS, messageItems: SKILLS, selected: skill, onSelect: selectSkill }}
        routines={{ items: ROUTINES, selected: routine, onSelect: selectRoutine }}
        {...props}
      />
      <output>{draft}</output>
    </>
  );
}
const draft = () => screen.getByRole('status').textContent;
const type = (value: string) => fireEvent.change(textbox(), { target: { value } });
const press = (key: string, more = {}) => fireEvent.keyDown(textbox(), { key, ...more });
const options = () =>
  screen.queryAllByRole('option').map(({ textContent, ariaSelected }) => `${textContent}${ariaSelected === 'true' ? ' ←' : ''}`);

it('adds skills and routines from the menus that "/" and "@" open, and removes them with Backspace', () => {
  const onSubmit = vi.fn();
  render(<Host onSubmit={onSubmit} />);
  type('/');
  expect(options()).toEqual(['Find ←', 'To-dos']);
  press('ArrowUp');
  expect(options()).toEqual(['Find', 'To-dos ←']);
  press('Enter');
  expect([draft(), textbox().value, options()]).toEqual(['/todos ', '', []]);
  type('Buy milk @mor');
  expect(options()).toEqual(['Morning briefing ←']);
  press('Tab');
  expect([draft(), textbox().value]).toEqual(['/todos Buy milk ', 'Buy milk ']);
  expect(onSubmit).not.toHaveBeenCalled();

  const chips = () => ['Morning briefing', 'To-dos'].filter((title) => screen.queryByRole('button', { name: `Close ${title}` }));
  press('Backspace');
  expect(chips()).toEqual(['Morning briefing', 'To-dos']);
  textbox().setSelectionRange(0, 0);
  press('Backspace');
  expect(chips()).toEqual(['To-dos']);
  textbox().setSelectionRange(0, 0);
  press('Backspace');
  expect([chips(), draft()]).toEqual([[], 'Buy milk ']);
});

it('sends a command that was typed out like a chosen one, unless its skill can’t be used', () => {
  const selected: unknown[] = [];
  const skills = { items: SKILLS.slice(1), messageItems: SKILLS, selected: null, onSelect: (skill: unknown) => selected.push(skill) };
  render(<Host skills={skills} onSubmit={() => selected.push('sent')} />);
  for (const text of ['/todos Buy milk', '/find Lisbon', 'See /todos']) {
    type(text);
    press('Enter');
  }
  expect(selected).toEqual([SKILLS[1], 'sent', 'sent', 'sent']);
});

it('keeps a dismissed menu away until the text changes, and leaves its keys to an input method', () => {
  const onSubmit = vi.fn();
  render(<Host onSubmit={onSubmit} />);
  type('@');
  press('Enter', { isComposing: true });
  press('Enter', { keyCode: 229 });
  expect(options()).toHaveLength(1);
  press('Escape');
  expect(options()).toEqual([]);
  press('Enter');
  expect(onSubmit).toHaveBeenCalledTimes(1);
  type('@m');
  expect(options()).toHaveLength(1);
  fireEvent(document.body, new MouseEvent('pointerdown', { bubbles: true }));
  expect(options()).toEqual([]);
  type('@');
  expect(options()).toHaveLength(1);
});

it.each<[string, Partial<ChatComposerProps>, boolean]>([
  ['nothing', {}, false],
  ['blanks', { draft: '  ' }, false],
  ['a text', { draft: 'Hi' }, true],
  ['a text that nobody can take', { draft: 'Hi', canSend: false }, false],
  ['a marked passage', { annotationCount: 1 }, true],
  ['a reply to an entry of a listening', { pageReference: { title: 'Budget', kind: 'timeline', refer: {} } }, true],
  ['a page', { pageReference: { title: 'Budget', refer: {} } }, false],
])('lets the user send %s: %o', (_, props, expected) => {
  render(<ChatComposer {...IDLE} {...props} />);
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Send' }).disabled).toBe(!expected);
});

it.each([
  ['where it was pasted', 'Call at ten', undefined, 'Call Anna at ten'],
  ['at the caret when the text has changed meanwhile', 'Call at ten', 'Call at noon ', 'Call at noon Anna '],
])('pastes a text %s, once the system has answered whether files were copied', async (_, before, meanwhile, expected) => {
  let answer = (_files: { kind: 'none' }) => {};
  const readCopiedFiles = () => new Promise((resolve) => (answer = resolve));
  vi.stubGlobal('zelu', { clipboard: { readCopiedFiles } });
  // The test's document has no editor.
  document.execCommand = (_command, _ui, text = '') => {
    const { selectionStart, selectionEnd, value } = textbox();
    return type(value.slice(0, selectionStart) + text + value.slice(selectionEnd));
  };
  const sent: (string | null)[] = [];
  render(<Host onSubmit={() => sent.push(draft())} />);
  type(before);
  textbox().setSelectionRange(5, 5);
  const clipboardData = { types: ['text/plain'], files: [], getData: (kind: string) => (kind === 'text/plain' ? 'Anna ' : '') };
  expect(fireEvent.paste(textbox(), { clipboardData })).toBe(false);
  if (meanwhile) type(meanwhile);
  else textbox().setSelectionRange(0, 0);
  for (let press = 0; press < 2; press++) fireEvent.keyDown(textbox(), { key: 'Enter' });
  answer({ kind: 'none' });
  await expect.poll(() => draft()).toBe(expected);
  // Enter was pressed before the pasted text was there, and the message holds it all the same.
  await expect.poll(() => sent).toEqual([expected]);
});

it('leaves the focus of a control that goes to the field, and to nobody once the user is elsewhere', () => {
  const composer = (status: 'idle' | 'recording') => (
    <ChatComposer {...IDLE} voice={{ status, level: 0, onStart: nothing, onConfirm: nothing, onCancel: nothing }} />
  );
  const { rerender } = render(composer('idle'));
  screen.getByRole('button', { name: 'Dictate' }).focus();
  rerender(composer('recording'));
  expect(document.activeElement).toBe(textbox());
  textbox().blur();
  rerender(composer('idle'));
  expect(document.activeElement).toBe(document.body);
});

it('says that it listens only once it does', () => {
  const composer = (status: 'starting' | 'recording') => (
    <ChatComposer {...IDLE} voice={{ status, level: 0, onStart: nothing, onConfirm: nothing, onCancel: nothing }} />
  );
  const { rerender } = render(composer('starting'));
  expect(screen.queryByPlaceholderText('Listening…')).toBeNull();
  rerender(composer('recording'));
  screen.getByPlaceholderText('Listening…');
});

it('takes the focus when it comes into sight, but not back from whoever closes a dialog', async () => {
  const { container } = render(<ChatComposer {...IDLE} />, { container: document.body.appendChild(document.createElement('div')) });
  const isFocused = () => document.activeElement === textbox();
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  expect(isFocused()).toBe(true);
  for (const [marks, takesFocus] of [
    [['inert'], true],
    [['aria-hidden', 'data-aria-hidden'], false],
  ] as const) {
    for (const mark of marks) container.setAttribute(mark, 'true');
    await settled();
    (document.activeElement as HTMLElement).blur();
    for (const mark of marks) container.removeAttribute(mark);
    await settled();
    expect(isFocused()).toBe(takesFocus);
  }
});
