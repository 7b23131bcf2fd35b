import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { type Color, contrast, mix } from '../../tests/support/colors.ts';

const root = join(import.meta.dirname, '..', '..');
const read = (file: string) => readFileSync(join(root, file), 'utf8');
const tokens = read('renderer/ui/tokens.css');
const source = new Map([...tokens.matchAll(/(--[\w-]+):\s*([^;]+);/g)].map(([, name, value]) => [name as string, value as string]));

it('defines every token that style sheets and components use', () => {
  const texts = ['renderer', 'tests/pages']
    .flatMap((folder) => readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name)))
    .filter((file) => /(\.css|(?<!\.test)\.tsx?)$/.test(file))
    .map((file) => ({ file, text: read(file) }));
  const known = new Set(tokens.match(/--zelu-[\w-]+(?=:| \{)/g));
  // A component sets some on its own element.
  for (const { text } of texts) for (const [, name] of text.matchAll(/'(--zelu-[\w-]+)'\]?[:,]/g)) known.add(name as string);
  const unknown = texts.flatMap(({ file, text }) =>
    (text.match(/--zelu-[\w-]+\b(?!-?\$|-…)/g) ?? []).filter((name) => !known.has(name)).map((name) => `${file}: ${name}`),
  );
  expect(unknown).toEqual([]);
});

function color(name: string, theme: 0 | 1): Color {
  const value = source.get(`--zelu-${name}`) ?? '';
  const [, reference] = /^var\(--zelu-([\w-]+)\)$/.exec(value) ?? [];
  if (reference) return color(reference, theme);
  const found = value.match(/#\w{6}/g) ?? [];
  const hex = found[theme] ?? found[0];
  if (!hex) throw new Error(`${name} is no plain color: ${value}`);
  return [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255) as unknown as Color;
}

const PLANES = ['background', 'surface-secondary', 'surface', 'overlay', 'segment'];
const TEXT: Record<string, readonly string[]> = {
  foreground: [...PLANES, 'default', 'default-hover', 'segment-active'],
  'foreground-muted': PLANES,
  'foreground-placeholder': [...PLANES, 'field-background'],
  'accent-text': [...PLANES, 'accent-soft'],
  'accent-foreground': ['accent', 'accent-hover'],
  'accent-soft-foreground': ['accent-soft'],
  danger: ['background', 'surface-secondary', 'surface', 'overlay'],
  'danger-foreground': ['danger', 'danger-hover'],
  'blue-text': PLANES,
  'color-orange-600': ['color-orange-50', ...PLANES],
  'color-violet-600': ['color-violet-50', ...PLANES],
  'color-blue-600': ['color-blue-50', 'tint-blue-strong'],
  'color-green-600': PLANES,
  'color-red-600': PLANES,
  'color-lynch-600': PLANES,
  'color-white': ['color-purple-600', 'color-orchid-600'],
  'tint-brand-ink': ['tint-brand'],
  'tint-lynch-ink': ['tint-lynch', 'tint-lynch-strong'],
  'tint-stone-ink': ['tint-stone', 'tint-stone-strong'],
};
/** Icons, marks, initials and focus rings. */
const MARKS: Record<string, readonly string[]> = {
  accent: PLANES,
  success: PLANES,
  warning: PLANES,
  'blue-mark': PLANES,
  'field-border-hover': ['background', 'surface'],
  'color-white': [...source.keys()].flatMap((name) => /color-(\w+-[345]00)$/.exec(name)?.[0] ?? []),
};

describe.each([
  ['light', 0],
  ['dark', 1],
] as const)('in the %s theme', (_, theme) => {
  const tooWeak = (pairs: Record<string, readonly string[]>, least: number) =>
    Object.entries(pairs).flatMap(([name, grounds]) =>
      grounds.flatMap((ground) => {
        const ratio = contrast(color(name, theme), color(ground, theme));
        return ratio < least ? `${name} on ${ground}: ${ratio.toFixed(2)}` : [];
      }),
    );

  it('text reads on every plane where it stands', () => expect(tooWeak(TEXT, 4.5)).toEqual([]));
  it('icons, marks and initials show on theirs', () => expect(tooWeak(MARKS, 3)).toEqual([]));

  it('the count of a tab reads on its tinted ground', () => {
    const foreground = color('foreground', theme);
    const ratios = Object.entries({ 'foreground-muted': 'segment', foreground: 'segment-active' }).map(([text, ground]) =>
      contrast(color(text, theme), mix(foreground, color(ground, theme), 0.06)),
    );
    expect(Math.min(...ratios)).toBeGreaterThanOrEqual(4.5);
  });

  it('muted text reads on glass, whatever lies beneath', () => {
    const fill =
      source
        .get('--zelu-glass-fill')
        ?.match(/[\d.]+/g)
        ?.map(Number)
        .slice(theme * 4, theme * 4 + 4) ?? [];
    const [red = 0, green = 0, blue = 0, share = 0] = fill;
    const [dimmed = 1] =
      source
        .get('--zelu-glass-filter')
        ?.split(', ')
        [theme]?.match(/(?<=brightness\()[\d.]+/)
        ?.map(Number) ?? [];
    const ratios = [0, dimmed].map((beneath) =>
      contrast(color('foreground-muted', theme), mix([red / 255, green / 255, blue / 255], [beneath, beneath, beneath], share / 100)),
    );
    expect(Math.min(...ratios)).toBeGreaterThanOrEqual(4.5);
  });

  it('text of a tag reads on its tinted ground', () => {
    const foreground = color('foreground', theme);
    const ratios = ['accent', 'success', 'warning', 'danger'].map((name) => {
      const role = color(name, theme);
      return contrast(mix(foreground, role, 0.3), mix(role, color('surface', theme), 0.1));
    });
    expect(Math.min(...ratios)).toBeGreaterThanOrEqual(4.5);
  });
});
