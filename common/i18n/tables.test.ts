import { describe, expect, it } from 'vitest';
import { type LanguageTable, SUPPORTED_UI_LANGUAGES, UI_LANGUAGE_CODES, type UiLanguageCode } from './languages.ts';

/**
 * Compares each table with the English one. A text that is right although it is the English one, such as "Status" in German,
 * stands in the list of its language in `alike/`.
 */

type Tables = Readonly<Record<string, LanguageTable>>;

const FILES = import.meta.glob<LanguageTable>(['/common/i18n/tables/*.json', '/service/i18n/tables/*.json'], {
  eager: true,
  import: 'default',
});
const tablesIn = (folder: string): Tables =>
  Object.fromEntries(
    UI_LANGUAGE_CODES.map((code) => [code, FILES[`${folder}/${code}.json`] ?? expect.fail(`${folder} has no table for ${code}`)]),
  );
const TABLES = { pages: tablesIn('/common/i18n/tables'), service: tablesIn('/service/i18n/tables') };

const ALIKE = import.meta.glob<readonly string[]>('./alike/*.json', { eager: true, import: 'default' });

const PLURAL = /_(one|many|other)$/;
const englishOf = (key: string, english: LanguageTable) => english[key] ?? english[key.replace(PLURAL, '_other')] ?? '';

/** The keys of a language: those of English, but each plural key with a form for each of the language's categories. */
function expectedKeys(language: UiLanguageCode, english: LanguageTable): string[] {
  const { pluralCategories } = new Intl.PluralRules(language).resolvedOptions();
  const keys = Object.keys(english).flatMap((key) =>
    PLURAL.test(key) ? pluralCategories.map((category) => key.replace(PLURAL, `_${category}`)) : key,
  );
  // This button has a text for one reply also where the language has no singular.
  return [...new Set([...keys, ...Object.keys(english).filter((key) => key === 'chat.newReplies_one')])].sort();
}

/** What a translation must carry over: placeholders, and the marks of the few texts that have some. */
const tokens = (text: string) => (text.match(/\{+\w+\}+|\[\[|\]\]|<\/?em>|\*/g) ?? []).sort().join(' ');
const emoji = (text: string) => (text.match(/\p{Extended_Pictographic}/gu) ?? []).join(' ');
const lineBreaks = (text: string) => text.split('\n').length;
const outerBlanks = (text: string) => [/^\s*/, /\s*$/].map((end) => end.exec(text)?.[0]).join('|');

/** Their blanks depend on the words around them. */
const PIECES = new Set(['auth.legal.suffix', 'onboarding.connectors.connectedSeparator']);

/** Names, units and examples, which are the same everywhere. */
const NAMES =
  /\{+\w+\}+|<\/?em>|\S+@\S+|\b(Zelu|Apple|Google|Gmail|Slack|macOS|iOS|Mac|Windows|Linux|App Store|WebView|MCP|PDF|PNG|JPEG|HTML|URL|CPU|SDK|FPS|Production|Beta|Nightly|ms|MB)\b/g;
const isOnlyNames = (text: string) => !/\p{Letter}/u.test(text.replace(NAMES, ''));

/** Said in English whatever the language. */
const ENGLISH_ON_PURPOSE = /^auth\.login\.tagline$/;
const CONSENT = /^settings\.privacy\.contentReview\.confirm/;

const HAN = /\p{Script=Han}/u;
const SCRIPTS: Partial<Record<UiLanguageCode, RegExp>> = {
  ja: /[\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Han}]/u,
  ko: /\p{Script=Hangul}/u,
  'zh-Hans': HAN,
  'zh-Hant': HAN,
  'zh-Hant-HK': HAN,
};

function isLeftInEnglish(code: UiLanguageCode, key: string, text: string, english: string): boolean {
  const isOnPurpose = ENGLISH_ON_PURPOSE.test(key) || (code === 'it' && CONSENT.test(key));
  if (isOnPurpose || isOnlyNames(text) || ALIKE[`./alike/${code}.json`]?.includes(text)) return false;
  return text === english || SCRIPTS[code]?.test(text) === false;
}

/** Signs that only one of the two Chinese scripts has, in the same order. */
const SIMPLIFIED = '这们时会来对发为国学过还开关动问间请让设话该记录连选择删储档载无应当长车电网页题听认识见览议务总结线继续';
const TRADITIONAL = '這們時會來對發為國學過還開關動問間請讓設話該記錄連選擇刪儲檔載無應當長車電網頁題聽認識見覽議務總結線繼續';
const SIGNS_OF_OTHERS: Partial<Record<UiLanguageCode, string>> = {
  'zh-Hans': TRADITIONAL,
  'zh-Hant': SIMPLIFIED,
  'zh-Hant-HK': SIMPLIFIED,
};

/** What no good text of the language has. Placeholders stand for any word. */
const WITHOUT_GAPS = 'no typed blank between its signs and Latin letters';
const FULL_WIDTH = 'full-width signs after its own';
const MISTAKES: Partial<Record<UiLanguageCode, readonly (readonly [string, RegExp])[]>> = {
  de: [['„…“ as quotation marks', /["”]/]],
  es: [
    ['¿ before a question', /^[^¿]*\?/],
    ['¡ before a call', /^[^¡]*!/],
  ],
  fr: [
    ['a narrow no-break space before ; ! ?', /[^\u202f][;!?](?!\w)/],
    ['a no-break space before a colon', /[^\u00a0\d]:(?!\/|\d)/],
    ['no-break spaces inside «\u00a0»', /«(?!\u00a0)|[^\u00a0]»/],
  ],
  ja: [
    [WITHOUT_GAPS, /[ぁ-ヿ一-鿿] [\w{]|[\w}] [ぁ-ヿ一-鿿]/],
    [FULL_WIDTH, /[ぁ-ヿ一-鿿][,?!:;]/],
  ],
};
for (const code of ['zh-Hans', 'zh-Hant', 'zh-Hant-HK'] as const)
  MISTAKES[code] = [
    [WITHOUT_GAPS, /[一-鿿] [\w{]|[\w}] [一-鿿]/],
    [FULL_WIDTH, /[一-鿿][,?!:;]/],
  ];
const MISTAKES_OF_ALL: readonly (readonly [string, RegExp])[] = [
  ['"…" as one sign', /\.\.\./],
  ['"’" as apostrophe', /\p{Letter}'\p{Letter}/u],
];

function faultsOf(code: UiLanguageCode, key: string, text: string, english: string): string[] {
  const others = [...(SIGNS_OF_OTHERS[code] ?? '')].filter((sign) => text.includes(sign));
  const mistakes = [...MISTAKES_OF_ALL, ...(MISTAKES[code] ?? [])].filter(([, mistake]) => mistake.test(text));
  return [
    ...(text.trim() === '' ? ['is empty'] : []),
    ...(tokens(text) === tokens(english) ? [] : [`needs ${tokens(english) || 'no placeholders and marks'}`]),
    ...(emoji(text) === emoji(english) ? [] : ['needs the emoji of the English text']),
    ...(lineBreaks(text) === lineBreaks(english) ? [] : [`needs ${lineBreaks(english)} lines`]),
    ...(PIECES.has(key) || outerBlanks(text) === outerBlanks(english) ? [] : ['begins or ends with another blank']),
    ...(isLeftInEnglish(code, key, text, english) ? [`is left in English (if it is right, list it in alike/${code}.json)`] : []),
    ...(others.length > 0 ? [`has signs of the other script: ${others.join('')}`] : []),
    ...mistakes.map(([rule]) => `needs ${rule}`),
  ];
}

/** Fails with a line for each, since a difference of two long lists would be cut. */
function expectNone(what: string, faults: readonly string[]): void {
  if (faults.length > 0) expect.fail(`${what} (${faults.length}):\n${faults.join('\n')}`);
}

const EACH = Object.entries(TABLES).flatMap(([owner, tables]) =>
  SUPPORTED_UI_LANGUAGES.map(({ code, name }) => ({ owner, tables, code, name })),
);

describe.each(EACH)('the $name table of the $owner', ({ tables, code }) => {
  const english = tables.en ?? {};
  const own = tables[code] ?? {};
  /** Hong Kong takes from Traditional Chinese what it doesn't say differently. */
  const base = (code === 'zh-Hant-HK' && tables['zh-Hant']) || {};
  const expected = expectedKeys(code, english);

  it('has its keys in order, and none that English lacks', () => {
    const keys = Object.keys(own);
    expect(keys).toEqual([...keys].sort());
    const known = new Set(expected);
    expectNone(
      'No such keys',
      keys.filter((key) => !known.has(key)),
    );
  });

  it('has all texts', () => {
    const table = { ...base, ...own };
    const missing = expected.filter((key) => !Object.hasOwn(table, key));
    expectNone(
      `Missing in ${code}`,
      missing.map((key) => `${key}: ${englishOf(key, english)}`),
    );
  });

  if (code === 'en') return;

  it('says what the English one says, as the language writes it', () => {
    const faults = Object.entries(own).flatMap(([key, text]) => {
      const original = englishOf(key, english);
      return faultsOf(code, key, text, original).map((fault) => `${code} ${key} ${fault}\n   en: ${original}\n   ${code}: ${text}`);
    });
    expectNone('Wrong texts', faults);
  });

  it('has only what its base says differently', () => {
    expectNone(
      'The same in both',
      Object.keys(own).filter((key) => own[key] === base[key]),
    );
  });
});
