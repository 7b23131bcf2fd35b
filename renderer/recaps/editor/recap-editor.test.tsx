// @vitest-environment jsdom
import { cleanup, fireEvent, render, waitFor } from '@testing-library/react';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { prepareMarkdownEditor } from '../../../tests/support/markdown-editor.ts';
import { TextPlace } from '../../files/editing/text-place.ts';
import { createMarkdownEditing } from '../../files/markdown-editor/create-editing.ts';
import type { MarkdownEditing } from '../../files/markdown-editor/editor-handle.ts';
import { RecapEditor } from './recap-editor.tsx';

let editing: MarkdownEditing;
let view: ReturnType<typeof render>;

prepareMarkdownEditor();
beforeEach(async () => {
  editing = await createMarkdownEditing('One\n\n## Two\n\n- three', () => {});
  view = render(draw());
});
afterEach(() => {
  cleanup();
  editing.destroy();
});

const draw = (saving = false) => (
  <RecapEditor
    draft={{ title: 'Plan', summary: 'Short', body: 'One', updatedAt: 1, editing }}
    saving={saving}
    textPlace={new TextPlace()}
  />
);
const block = (text: string) => view.getByText(text);
const selected = () => document.querySelector('[data-recap-selected-block=true]')?.textContent;
const shown = () => (view.queryByRole('toolbar') ? 'menu' : view.queryByRole('button') ? 'handle' : 'nothing');
const select = (text: string) => {
  fireEvent.mouseMove(block(text));
  fireEvent.click(view.getByRole('button'));
};

it('turns a paragraph into a section, and back', () => {
  select('One');
  expect([shown(), selected()]).toEqual(['menu', 'One']);
  fireEvent.click(view.getByRole('button'));
  expect([shown(), selected(), editing.read().markdown]).toEqual(['nothing', undefined, '## One\n\n## Two\n\n- three']);
  select('One');
  fireEvent.click(view.getByRole('button'));
  expect(editing.read().pristine).toBe(true);
});

it('offers nothing for what is no block of its own', async () => {
  fireEvent.mouseMove(block('three'));
  expect(shown()).toBe('nothing');
  fireEvent.mouseMove(block('Two'));
  expect(shown()).toBe('handle');
  fireEvent.mouseLeave(block('Two').closest('[class*=body]') as Element);
  expect(shown()).toBe('handle');
  await waitFor(() => expect(shown()).toBe('nothing'));
});

it.each<[string, () => unknown, string]>([
  ['Escape', () => fireEvent.keyDown(block('Two'), { key: 'Escape' }), 'handle'],
  ['a letter', () => fireEvent.keyDown(block('Two'), { key: 'a' }), 'nothing'],
  ['a press elsewhere', () => fireEvent.pointerDown(block('One')), 'nothing'],
  ['scrolling', () => fireEvent.scroll(view.container.firstElementChild as Element), 'nothing'],
  ['a save', () => view.rerender(draw(true)), 'nothing'],
  ['an arrow key', () => fireEvent.keyDown(block('Two'), { key: 'ArrowDown' }), 'menu'],
])('after %s, a selected block has its %s', (_, act, after) => {
  select('Two');
  act();
  expect([shown(), selected()]).toEqual([after, after === 'menu' ? 'Two' : undefined]);
});

it('keeps the text while its page is away', () => {
  editing.setBlockFormat('heading', 0);
  view.unmount();
  expect(document.body.textContent).toBe('');
  view = render(draw());
  expect(block('One').tagName).toBe('H2');
  editing.undo();
  expect(block('One').tagName).toBe('P');
});
