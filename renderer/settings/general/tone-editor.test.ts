import { expect, it, vi } from 'vitest';
import { ToneEditor } from './tone-editor.ts';

/** An editor over a server that has this tone. */
async function openEditor(tone: string | undefined = 'Be kind.') {
  const read = vi.fn(async () => ({ tone_instruction: tone }));
  const write = vi.fn(async (text: string): Promise<{ tone_instruction?: string }> => ({ tone_instruction: text }));
  const editor = new ToneEditor(read, write);
  await editor.load();
  return { editor, read, write };
}

it('saves what was typed, without the space around it, and once for several wishes', async () => {
  const { editor, write } = await openEditor();
  editor.change('Be kind. \n');
  expect([editor.dirty, await editor.save()]).toEqual([false, true]);
  editor.change('  Be brief. ');
  const saves = [editor.save(), editor.save()];
  editor.change('Lost');
  editor.discard();
  expect(editor.getSnapshot()).toMatchObject({ draft: '  Be brief. ', saving: true });
  expect(await Promise.all(saves)).toEqual([true, true]);
  expect(write.mock.calls).toEqual([['Be brief.']]);
  expect(editor.getSnapshot()).toMatchObject({ draft: 'Be brief.', confirmed: 'Be brief.', saving: false });
  write.mockResolvedValueOnce({});
  editor.change('');
  expect([await editor.save(), editor.getSnapshot().confirmed]).toEqual([true, '']);
});

it('never replaces an edit by what it reads', async () => {
  const { editor, read } = await openEditor();
  editor.change('Be brief.');
  await editor.load();
  expect([read.mock.calls.length, editor.getSnapshot().draft]).toEqual([1, 'Be brief.']);
  editor.discard();
  await Promise.all([editor.load(), editor.load()]);
  expect([read.mock.calls.length, editor.getSnapshot().draft]).toEqual([2, 'Be kind.']);
});

it('keeps the text that the server refuses', async () => {
  const { editor, write } = await openEditor();
  editor.change('Be brief.');
  write.mockRejectedValueOnce(new Error('Refused'));
  expect(await editor.save()).toBe(false);
  expect(editor.getSnapshot()).toMatchObject({ draft: 'Be brief.', error: 'save', saving: false });
  expect([await editor.save(), editor.getSnapshot().error]).toEqual([true, undefined]);
});

it.each([
  [2000, true, undefined],
  [2001, false, 'length'],
])('counts characters as the user does: %i emojis', async (count, isSaved, error) => {
  const { editor, write } = await openEditor(undefined);
  editor.change(` ${'🙂'.repeat(count)} `);
  expect([await editor.save(), editor.getSnapshot().error, write.mock.calls.length]).toEqual([isSaved, error, isSaved ? 1 : 0]);
});

it('takes no text before it has read the old one', async () => {
  const { editor, read } = await openEditor();
  read.mockRejectedValueOnce(new Error('Gone'));
  await editor.load();
  editor.change('Lost');
  expect(editor.getSnapshot()).toMatchObject({ draft: 'Be kind.', error: 'load', loaded: false });
  expect(await editor.save()).toBe(true);
  await editor.load();
  expect(editor.getSnapshot()).toMatchObject({ loaded: true, error: undefined });
});
