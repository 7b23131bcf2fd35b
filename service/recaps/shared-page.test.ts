import { expect, it } from 'vitest';
import { markdownLines, markdownToHtml } from '../markdown.ts';
import { describeTime, recapPage } from './shared-page.ts';

it.each([
  [
    '## Budget\n\n- Less *than* **before**\n- Done',
    '<h2>Budget</h2><ul><li>Less <em>than</em> <strong>before</strong></li><li>Done</li></ul>',
  ],
  ['a <script>alert(1)</script>', '<p>a &#60;script&#62;alert(1)&#60;/script&#62;</p>'],
  ['<img src=x onerror=alert(1)>', '&#60;img src=x onerror=alert(1)&#62;'],
  ['[x](javascript:alert(1)) [y](zelu://chat)', '<p>x y</p>'],
  ['[x](https://a.test/"onclick="b)', '<p><a href="https://a.test/&#34;onclick=&#34;b" rel="noreferrer">x</a></p>'],
  ['![<b>](https://a.test/b.png)', '<p>&#60;b&#62;</p>'],
])('makes of %s nothing but text and its form', (markdown, html) => {
  expect(markdownToHtml(markdown)).toBe(html);
});

it.each([
  ['quotes', '>', ''],
  ['lists', '- ', ''],
  ['pictures', '![', '](a.png)'],
])('shows a text of 20,000 %s inside each other as it was written, and holds nobody up', (_, start, end) => {
  const text = `${start.repeat(20_000)}The <plan>${end.repeat(20_000)}`;
  const begun = performance.now();
  // Whole texts of this length would make a failure unreadable.
  for (let reader = 0; reader < 10; reader++) expect(markdownToHtml(text).includes('The &#60;plan&#62;')).toBe(true);
  expect(markdownLines(text).map((line) => line.text === text)).toEqual([true]);
  expect(performance.now() - begun).toBeLessThan(8000);
});

const meeting = {
  ...{ id: '', started_at: Date.UTC(2026, 4, 5, 8, 30) / 1000, end_at: Date.UTC(2026, 4, 5, 9, 15) / 1000 },
  ...{ stored_ms: 40 * 60_000 + 59_000, time_zone: 'Europe/Berlin' },
};

it('tells the time as it was at the place of the session, as far as that is known', () => {
  const now = Date.UTC(2026, 4, 6) / 1000;
  expect(describeTime(meeting, now)).toBe('Tue, May 5 · 10:30 – 11:15 am · 40 min');
  const late = { ...meeting, started_at: meeting.started_at - 11 * 3600, end_at: meeting.end_at - 11 * 3600 };
  expect(describeTime(late, now)).toBe('Mon, May 4 · 11:30 pm – 12:15 am · 40 min');
  // So a device calls its zone that has no valid one.
  expect(describeTime({ ...meeting, time_zone: 'Etc/Unknown' }, now)).toContain('40 min');
});

it('escapes the title, and says so when there is nothing to show', () => {
  const { html } = recapPage({ ...meeting, title: '<i>Plan</i>', summary: '', body: '' });
  expect(html).toContain('<title>&#60;i&#62;Plan&#60;/i&#62;</title>');
  expect(recapPage(undefined).html).toContain('<h1>This link has expired.</h1>');
});
