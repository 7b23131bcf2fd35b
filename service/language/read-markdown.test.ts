import { expect, it } from 'vitest';
import { markdownLines, markdownToHtml } from './read-markdown.ts';

const TABLE =
  '<table><thead><tr><th>a</th><th align="right">b</th></tr></thead><tbody><tr><td>1</td><td align="right"><code>&#60;2</code></td></tr></tbody></table>';

it.each([
  [
    '## Budget\n\n- Less *than* **before**\n- Done',
    '<h2>Budget</h2><ul><li>Less <em>than</em> <strong>before</strong></li><li>Done</li></ul>',
  ],
  ['a <script>alert(1)</script>', '<p>a &#60;script&#62;alert(1)&#60;/script&#62;</p>'],
  ['<img src=x onerror=alert(1)>', '&#60;img src=x onerror=alert(1)&#62;'],
  ['[x](javascript:alert(1)) [y](zelu://chat)', '<p>x y</p>'],
  ['[x](https://a.test/"onclick="b)', '<p><a href="https://a.test/&#34;onclick=&#34;b" rel="noreferrer">x</a></p>'],
  // Within HTML, text isn't read as Markdown.
  ['<pre>x <img src=x onerror=alert(1)//', '&#60;pre&#62;x &#60;img src=x onerror=alert(1)//'],
  ['a <code><img src=x onerror=alert(1)//', '<p>a &#60;code&#62;&#60;img src=x onerror=alert(1)//</p>'],
  ['R&amp;D & [more](https://a.test/?b&amp;c)', '<p>R&amp;D &#38; <a href="https://a.test/?b&amp;c" rel="noreferrer">more</a></p>'],
  ['|a|b|\n|-|-:|\n|1|`<2`|', TABLE],
  ['![<b>](https://a.test/b.png)', '<p>&#60;b&#62;</p>'],
  ['---\ntags: [a]\n---\nb[^1]\n\n[^1]: <i>', '<p>b<sup>1</sup></p><hr><ol><li>&#60;i&#62;</li></ol>'],
])('makes of %s nothing but text and its form', (markdown, html) => {
  expect(markdownToHtml(markdown).replaceAll('\n', '')).toBe(html);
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

it.each([
  ['We go – all of us! (By train.)', 'We go – all of us! (By train.)'],
  ['two  spaces ', 'two spaces'],
  ['- a point', 'a point'],
  ['1. a step', 'a step'],
  ['so&#42; &amp; *so*', 'so* & so'],
  ['a \\* star', 'a * star'],
])('reads “%s” as it is drawn', (markdown, text) => {
  expect(markdownLines(markdown)).toEqual([{ heading: '', text }]);
});
