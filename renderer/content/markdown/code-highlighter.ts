import type { HighlighterCore, LanguageRegistration } from 'shiki/core';
import type { CodeHighlighterPlugin, HighlightOptions, HighlightResult } from 'streamdown/core';
import { SingleFlight } from '../../../common/concurrency/single-flight.ts';
import { createLogger } from '../../../common/logger.ts';
import { Store } from '../../store.ts';
import { LANGUAGE_ALIASES, LANGUAGE_ENTRIES, normalizedLanguage } from './code-languages.ts';

/**
 * Colours the code of rendered markdown. The highlighter is large: the first block in a known language fetches it.
 * All that is slow happens beforehand, in steps between which the page can draw. Until then, code is plain.
 */

export const LIGHT_THEME = 'github-light';
export const DARK_THEME = 'github-dark';
export const HIGHLIGHT_THEMES = [LIGHT_THEME, DARK_THEME] as const;

/** Longer code stays plain, because colouring it would hold up the page. */
export const MAX_HIGHLIGHT_CHARS = 100_000;

/** On a busy computer a line may take long. One that is given up takes the colours of all that follow with it. */
const LONGEST_LINE_MS = 5000;

/** How long a step may keep the page from drawing. */
const STEP_MS = 8;

const logger = createLogger('markdown-highlighter');
const reportedLanguageLoadFailures = new Set<string>();

const nextTask = () => new Promise((resolve) => setTimeout(resolve));

// The highlighter

let highlighter: HighlighterCore | undefined;
const creation = new SingleFlight<HighlighterCore>();

/** The expressions of the grammars as this engine's own, by how the grammars write them. */
const expressions = new Map<string, RegExp | Error>();

export async function ensureHighlighter(): Promise<HighlighterCore> {
  return highlighter ?? creation.run(createHighlighter);
}

async function createHighlighter(): Promise<HighlighterCore> {
  const [{ createHighlighterCore }, { createJavaScriptRegexEngine }, light, dark, grammars] = await Promise.all([
    import('shiki/core'),
    import('shiki/engine/javascript'),
    import('shiki/themes/github-light.mjs'),
    import('shiki/themes/github-dark.mjs'),
    loadAvailableLanguages(),
  ]);
  const created = await createHighlighterCore({
    themes: [light.default, dark.default],
    engine: createJavaScriptRegexEngine({ forgiving: true, cache: expressions }),
  });
  for (const grammar of grammars) {
    await nextTask();
    await created.loadLanguage(grammar);
  }
  highlighter = created;
  return created;
}

/** The grammars in the table's order, without those that don't load. */
export async function loadAvailableLanguages(): Promise<LanguageRegistration[][]> {
  const loaded = await Promise.all(
    LANGUAGE_ENTRIES.map(async ({ id, load }) => {
      try {
        return [(await load()).default];
      } catch (error) {
        if (!reportedLanguageLoadFailures.has(id)) logger.warn(`The grammar "${id}" didn't load:`, error);
        reportedLanguageLoadFailures.add(id);
        return [];
      }
    }),
  );
  return loaded.flat();
}

// Languages

const wantedLanguages = new Set<string>();
const readyLanguages = new Set<string>();
const preparation = new SingleFlight<void>();

async function prepareLanguages(): Promise<void> {
  await ensureHighlighter();
  for (const id of wantedLanguages) {
    await translateExpressions(id);
    wantedLanguages.delete(id);
    readyLanguages.add(id);
  }
  codeHighlighter.set(createCodeHighlighterPlugin());
}

/** The first block of a language would otherwise wait for hundreds of expressions at once. */
async function translateExpressions(id: string): Promise<void> {
  const { defaultJavaScriptRegexConstructor } = await import('shiki/engine/javascript');
  const grammar = await LANGUAGE_ENTRIES.find((entry) => entry.id === id)
    ?.load()
    .catch(() => null);
  let stepEnd = performance.now() + STEP_MS;
  for (const expression of expressionsOf(grammar?.default)) {
    if (expressions.has(expression)) continue;
    try {
      expressions.set(expression, defaultJavaScriptRegexConstructor(expression, { target: 'auto' }));
    } catch (error) {
      expressions.set(expression, error as Error);
    }
    if (performance.now() < stepEnd) continue;
    await nextTask();
    stepEnd = performance.now() + STEP_MS;
  }
}

function* expressionsOf(rules: unknown): Generator<string> {
  if (typeof rules !== 'object' || rules === null) return;
  for (const [name, value] of Object.entries(rules)) {
    if (typeof value !== 'string') yield* expressionsOf(value);
    else if (/^(match|begin|end|while)$/.test(name)) yield value;
  }
}

// The renderer's plug-in

export function tokenize(instance: HighlighterCore, { code, themes: [light, dark] }: HighlightOptions, id: string): HighlightResult {
  const { tokens, bg, fg, rootStyle } = instance.codeToTokens(code, {
    lang: id,
    themes: { light: light as string, dark: dark as string },
    tokenizeTimeLimit: LONGEST_LINE_MS,
  });
  return { tokens, bg, fg, rootStyle: rootStyle ?? false };
}

function highlight(options: HighlightOptions): HighlightResult | null {
  const id = normalizedLanguage(options.language);
  if (!id || options.code.length > MAX_HIGHLIGHT_CHARS) return null;
  if (!highlighter || !readyLanguages.has(id)) {
    wantedLanguages.add(id);
    // When this fails, code stays plain, and the next block tries again.
    preparation.run(prepareLanguages).catch(() => {});
    return null;
  }
  try {
    return tokenize(highlighter, options, id);
  } catch {
    return null;
  }
}

export function createCodeHighlighterPlugin(): CodeHighlighterPlugin {
  return {
    name: 'shiki',
    type: 'code-highlighter',
    getThemes: () => [...HIGHLIGHT_THEMES],
    getSupportedLanguages: () => [...LANGUAGE_ALIASES.keys()],
    supportsLanguage: (language) => normalizedLanguage(language) !== undefined,
    highlight,
  };
}

/** A new plug-in as soon as more can be coloured, so that the renderer asks once more for what it drew plain. */
export const codeHighlighter = new Store(createCodeHighlighterPlugin());
