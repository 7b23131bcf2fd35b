import { expect, it, vi } from 'vitest';
import { codeHighlighter, ensureHighlighter, loadAvailableLanguages, MAX_HIGHLIGHT_CHARS } from './code-highlighter.ts';
import { LANGUAGE_ALIASES, LANGUAGE_ENTRIES, normalizedLanguage } from './code-languages.ts';

vi.mock('shiki/langs/zig.mjs', () => {
  throw new Error('The file is damaged');
});

const highlight = (code: string, language: string) =>
  codeHighlighter.getSnapshot().highlight({ code, language, themes: ['github-light', 'github-dark'] });

it('knows each language by all its names', () => {
  const names = ['TS', 'c#', 'c++', 'f#', 'shellscript', 'ml', 'objectivec'].map(normalizedLanguage);
  expect(names).toEqual(['typescript', 'csharp', 'cpp', 'fsharp', 'bash', 'ocaml', 'objective-c']);
  expect(['', 'text', ' ts', 'constructor'].map(normalizedLanguage)).toEqual([undefined, undefined, undefined, undefined]);
  expect([LANGUAGE_ENTRIES.length, LANGUAGE_ALIASES.size]).toEqual([48, 83]);
});

it('colours code as soon as it can, and says so', async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const announced = vi.fn();
  codeHighlighter.subscribe(announced);
  expect([highlight('{"a": 1}', 'JSON'), highlight('a: 1', 'yml'), highlight('a', 'text')]).toEqual([null, null, null]);
  await vi.waitFor(() => expect(announced).toHaveBeenCalled(), { timeout: 15_000 });

  expect(announced).toHaveBeenCalledTimes(1);
  const tokens = highlight('{"a": 1}', 'JSON')?.tokens.flat() ?? [];
  expect(tokens.map(({ content }) => content).join('')).toBe('{"a": 1}');
  const one = tokens.find(({ content }) => content.includes('1'));
  expect(one?.htmlStyle).toEqual({ color: '#005CC5', '--shiki-dark': '#79B8FF' });
  expect(highlight('a: 1', 'yml')).not.toBeNull();
  expect(await ensureHighlighter()).toBe(await ensureHighlighter());

  const long = ' '.repeat(MAX_HIGHLIGHT_CHARS);
  expect(highlight(long, 'json')).not.toBeNull();
  expect(highlight(`${long} `, 'json')).toBeNull();

  // A grammar that doesn't load leaves its language plain, and is reported once.
  expect(await loadAvailableLanguages()).toHaveLength(47);
  expect(warned.mock.calls.map(([line]) => line)).toEqual([expect.stringContaining('"zig"')]);
  highlight('const a = 1;', 'zig');
  await vi.waitFor(() => expect(announced).toHaveBeenCalledTimes(2));
  expect(highlight('const a = 1;', 'zig')).toBeNull();
});
