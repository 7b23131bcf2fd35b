// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import { CorrectionField, CorrectionScope, type CorrectionScopeProps } from './correction-scope.tsx';
import { findRenderedTextRange } from './selection.ts';

const onSubmit = vi.fn(async () => {});
const onSelectionCapture = vi.fn();

beforeAll(() => {
  // The engine of these tests draws nothing.
  Range.prototype.getBoundingClientRect = () => new DOMRect();
  Element.prototype.scrollIntoView = () => {};
  globalThis.ResizeObserver = class {
    observe() {}
    unobserve() {}
    disconnect() {}
  };
});
beforeEach(() => vi.clearAllMocks());
afterEach(() => {
  cleanup();
  toastQueue.clear();
});

const field = (sourceText: string, children: ReactNode, disabled = false) => (
  <CorrectionField descriptor={{ fieldPath: '/body', sourceText, prefix: '' }} disabled={disabled}>
    {children}
  </CorrectionField>
);
const draw = (children: ReactNode, scope: Partial<CorrectionScopeProps> = {}) =>
  render(
    <CorrectionScope enabled onSubmit={onSubmit} {...scope}>
      {children}
    </CorrectionScope>,
  );

/** Selects an occurrence of a text as a user does, who takes blanks along. */
function select(text: string, occurrence = 0): HTMLElement {
  const range = findRenderedTextRange(document.body, text, occurrence);
  if (!range) throw new Error(`There is no "${text}"`);
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
  return range.startContainer.parentElement as HTMLElement;
}

async function openEditor(view: ReturnType<typeof draw>, text: string, occurrence?: number): Promise<HTMLInputElement> {
  fireEvent.contextMenu(select(text, occurrence));
  fireEvent.click(await view.findByRole('menuitem'));
  return view.getByRole('textbox') as HTMLInputElement;
}

it('offers the selected word for correction, and says which one it is', async () => {
  const view = draw(
    field(
      'A word, **a word**.',
      <p>
        A word, <b>a word</b>.
      </p>,
    ),
  );
  const input = await openEditor(view, ' word', 1);
  expect([input.value, input.selectionStart, input.selectionEnd, document.activeElement]).toEqual(['word', 4, 4, input]);
  const button = view.getAllByRole('button').at(-1);
  expect(button?.hasAttribute('disabled')).toBe(true);
  fireEvent.change(input, { target: { value: ' ward ' } });
  // The word that an input method composes isn't finished yet.
  fireEvent.keyDown(input, { key: 'Enter', isComposing: true });
  expect(onSubmit).not.toHaveBeenCalled();
  await act(async () => fireEvent.keyDown(input, { key: 'Enter' }));
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith({
    field: { fieldPath: '/body', sourceText: 'A word, **a word**.', prefix: '' },
    selectedText: 'word',
    renderedOccurrenceIndex: 1,
    correctedText: 'ward',
  });
});

it('submits nothing that is unchanged or can’t be seen, and says so when the text has gone meanwhile', async () => {
  const text = field('word', <p>word</p>);
  const view = draw(text);
  for (const value of ['word', '\u200b']) {
    const input = await openEditor(view, 'word');
    fireEvent.change(input, { target: { value } });
    await act(async () => fireEvent.keyDown(input, { key: 'Enter' }));
  }
  expect(toastQueue.getSnapshot()).toEqual([]);

  const input = await openEditor(view, 'word');
  fireEvent.change(input, { target: { value: 'ward' } });
  view.rerender(
    <CorrectionScope enabled onSubmit={onSubmit}>
      <p>other</p>
    </CorrectionScope>,
  );
  await act(async () => fireEvent.keyDown(input, { key: 'Enter' }));
  expect(onSubmit).not.toHaveBeenCalled();
  expect(toastQueue.getSnapshot()).toHaveLength(1);
});

it('leaves the next correction open when an earlier one is through', async () => {
  let end = () => {};
  onSubmit.mockImplementationOnce(() => new Promise<void>((resolve) => (end = resolve)));
  const view = draw(field('one two', <p>one two</p>));
  const first = await openEditor(view, 'one');
  fireEvent.change(first, { target: { value: 'once' } });
  fireEvent.keyDown(first, { key: 'Enter' });
  expect(first.disabled).toBe(true);
  fireEvent.keyDown(first, { key: 'Escape' });
  await waitFor(() => expect(first.isConnected).toBe(false));
  const second = await openEditor(view, 'two');
  await act(async () => end());
  expect([second.isConnected, second.value, second.closest('[role=menu]')?.getAttribute('data-state')]).toEqual([true, 'two', 'open']);
});

it.each<[string, ReactNode, string, Partial<CorrectionScopeProps>?]>([
  ['where correcting is off', field('word', <p>word</p>), 'word', { enabled: false }],
  [
    'across a change of type',
    field(
      'a **bold** word',
      <p>
        a <b>bold</b> word
      </p>,
    ),
    'bold word',
  ],
  ['in a disabled field within another', field('word', field('word', <p>word</p>, true)), 'word'],
  ['outside of all fields', <p key="1">word</p>, 'word'],
  ['on blanks', field('a b', <p>a b</p>), ' '],
])('opens no menu %s', (_, text, selected, scope) => {
  const view = draw(text, scope);
  expect(fireEvent.contextMenu(select(selected))).toBe(true);
  expect(view.queryByRole('menuitem')).toBeNull();
});

it('tells what is selected after each gesture, also where correcting is off', () => {
  const text = field(
    'word',
    <blockquote>
      <p>a new word</p>
    </blockquote>,
  );
  draw(text, { enabled: false, onSelectionCapture });
  const block = select(' new ');
  fireEvent.mouseUp(block);
  expect(onSelectionCapture).toHaveBeenLastCalledWith(
    expect.objectContaining({ selectedText: 'new', sourceMatch: false, renderedOccurrenceIndex: 0, blockElement: block }),
  );
  fireEvent.compositionStart(block);
  fireEvent.mouseUp(block);
  fireEvent.compositionEnd(block);
  expect(onSelectionCapture).toHaveBeenCalledOnce();
  getSelection()?.removeAllRanges();
  fireEvent.keyUp(block, { key: 'Shift' });
  expect(onSelectionCapture).toHaveBeenLastCalledWith(null);
});

it('finds a passage again that reaches over several elements', () => {
  const { container } = draw(
    <p>
      a<b>b</b>c ab
    </p>,
  );
  const range = findRenderedTextRange(container, 'b', 0);
  expect([range?.startContainer.textContent, range?.startOffset, range?.endContainer.textContent, range?.endOffset]).toEqual([
    'b',
    0,
    'b',
    1,
  ]);
  expect(findRenderedTextRange(container, 'ab', 1)?.toString()).toBe('ab');
  expect(findRenderedTextRange(container, 'ab', 2)).toBeNull();
});
