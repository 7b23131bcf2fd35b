import { describe, expect, it } from 'vitest';
import { COMPLETE, UI_LANGUAGE_REGISTRY, type UiLanguageCode } from './languages.ts';

const ENGLISH: Readonly<Record<string, string>> = UI_LANGUAGE_REGISTRY.en.resources.translation;
const PLURAL = /_(one|many|other)$/;
const stem = (key: string) => key.replace(PLURAL, '');

/** What a translation must carry over: placeholders, and the marks of the few texts that have some. */
const tokens = (text = '') => (text.match(/\{+\w+\}+|\[\[|\]\]|<\/?em>|\*/g) ?? []).sort();

/** The keys of a language: those of English, but each plural key with a form for each of the language's categories. */
function expectedKeys(language: UiLanguageCode): string[] {
  const { pluralCategories } = new Intl.PluralRules(language).resolvedOptions();
  const keys = Object.keys(ENGLISH).flatMap((key) =>
    PLURAL.test(key) ? pluralCategories.map((category) => key.replace(PLURAL, `_${category}`)) : key,
  );
  // This button has a text for one reply also where the language has no singular.
  return [...new Set([...keys, 'chat.newReplies_one'])].sort();
}

describe.each(Object.values(UI_LANGUAGE_REGISTRY))('the table of $name', ({ code, resources }) => {
  const table: Readonly<Record<string, string>> = resources.translation;
  const keys = Object.keys(table);
  const expected = expectedKeys(code);

  it('has its keys in order', () => {
    expect(keys).toEqual([...keys].sort());
  });

  it('has the keys of the English table', () => {
    const stems = new Set(keys.map(stem));
    expect(keys).toEqual(COMPLETE.includes(code) ? expected : expected.filter((key) => stems.has(stem(key))));
  });

  it('has the placeholders of the English texts', () => {
    const differing = keys.filter((key) => {
      const english = ENGLISH[key] ?? ENGLISH[key.replace(PLURAL, '_other')];
      return tokens(table[key]).join() !== tokens(english).join();
    });
    expect(differing).toEqual([]);
  });
});
