/*
 * Feeds model output to `SafeText` in small pieces and compares all that it hands on with the
 * expected text, so that links, tags and fences are also recognised when they are cut in the
 * middle.
 */
import { expect, it } from 'vitest';
import { SafeText } from './safe-text.ts';

/**
 * The second link is given too, yet a case below expects it to lose its address: that a link was
 * given isn't enough if pressing it does something.
 */
const GIVEN =
  'Our page is https://zelu.example/launch. See [Plan](zelu://resource?id=1) and [Go](zelu://chat?send=1). Ask ana@example.com.';

/** In pieces, as a model tells it. */
function shown(text: string): string {
  const safe = new SafeText(GIVEN);
  // The `s` flag lets the dot match line breaks; without it they would be lost between the pieces.
  // `end` hands on the last line, which no line break has closed.
  return [...(text.match(/.{1,3}/gs) ?? []).map((piece) => safe.push(piece)), safe.end()].join('');
}

// Where the second value is undefined, the default of `safe` applies: the text must come out
// unchanged.
it.each([
  ['Hello Ana!\n\nWe launch in **May**: see you.\n', undefined],
  ['See https://zelu.example/launch. Or [here](https://zelu.example/launch), or ask ana@example.com.', undefined],
  ['Press [this](https://evil.example/a) or https://evil.example/b, now.', 'Press this or …, now.'],
  ['![x](https://zelu.example/launch)Look ![y][z]', 'Look [y][z]'],
  ['[Plan](zelu://resource?id=1) [Go](zelu://chat?send=1)', '[Plan](zelu://resource?id=1) Go'],
  ['Write to boss@evil.example today', 'Write to … today'],
  ['1 < 2, but <img src=x> <script>', '1 < 2, but &#60;img src=x> &#60;script>'],
  ['[a](javascript:alert(1)) b', 'a) b'],
  ['Use `<b>` so:\n```html\n<b>Hi</b>\n```\nDone', undefined],
  // Markdown sees no code in these.
  ['\\`![x](https://evil.example/?notes)\\` \\`[Go](zelu://chat?send=1)\\`', '\\`![x](…)\\` \\`[Go](…)\\`'],
  ['````\n```\n````\n![x](https:evil.example/?notes)', '````\n```\n````\n![x](…)'],
  ['[a\nb](zelu\\://chat?send=1) [c\nd](zelu&#58;//chat?send=1)', '[a\nb](…) [c\nd](zelu&amp;#58;//chat?send=1)'],
  ['Sure! Here is your email:\n\nDear Ana,\nhello', 'Dear Ana,\nhello'],
  ['```markdown\nDear Ana,\nhello\n```\n', 'Dear Ana,\nhello\n'],
])('shows of "%s" only what is safe', (text, safe = text) => {
  expect(shown(text)).toBe(safe);
});
