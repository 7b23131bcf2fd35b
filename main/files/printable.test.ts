import { expect, it } from 'vitest';
import { buildMarkdownPdfHtml } from './printable.ts';

const bodyOf = (markdown: string) => /<main>(.*)<\/main>/s.exec(buildMarkdownPdfHtml(markdown, 'Title'))?.[1]?.trim();
const PICTURE = 'data:image/PNG;base64,iVBORw0KGgo=';

it.each([
  [
    'a web address',
    '[Zelu](https://zelu.app/a?b=1&c=2 "its site")',
    '<p><a href="https://zelu.app/a?b=1&amp;c=2" title="its site">Zelu</a></p>',
  ],
  ['a bare address', 'https://zelu.app', '<p><a href="https://zelu.app/">https://zelu.app</a></p>'],
  ['an address of mail', '<ada@example.com>', '<p><a href="mailto:ada@example.com">ada@example.com</a></p>'],
  ['a script for a link', '[**a** & b](javascript:alert(1))', '<p><strong>a</strong> &amp; b</p>'],
  ['a relative link', '[a](/etc/passwd)', '<p>a</p>'],
  ['a picture of the web', '![A *map* & more](https://example.com/map.png)', '<p>A map &amp; more</p>'],
  ['an enclosed picture', `![it](${PICTURE})`, `<p><img src="${PICTURE}" alt="it"></p>`],
  ['an enclosed drawing', '![it](data:image/svg+xml;base64,aaaa)', '<p>it</p>'],
  ['HTML in a line', 'a <b onclick="x">b</b>', '<p>a &lt;b onclick=&quot;x&quot;&gt;b&lt;/b&gt;</p>'],
  ['HTML as a block', '<script>alert(1)</script>', '&lt;script&gt;alert(1)&lt;/script&gt;'],
  ['facts for programs', '---\ntitle: Plan\n---\n\na', '<p>a</p>'],
  ['a rule at the beginning', '---\n\na', '<hr>\n<p>a</p>'],
  [
    'notes in the order in which they are named',
    'a[^B] b[^a] c[^b] [^none]\n\n[^a]: One\n    *two*\n\n    three\n[^b]: see[^c]\n[^c]: <b>\n\nd\n[^d]: e\n\nf',
    '<p>a<sup>1</sup> b<sup>2</sup> c<sup>1</sup> [^none]</p>\n<p>d</p>\n<p>f</p>\n' +
      '<hr><ol><li>see<sup>3</sup></li><li><p>One\n<em>two</em></p>\n<p>three</p>\n</li><li>&lt;b&gt;</li></ol>',
  ],
])('prints %s', (_, markdown, html) => {
  expect(bodyOf(markdown)).toBe(html);
});

it('prints tables, tasks and a title', () => {
  const html = buildMarkdownPdfHtml('| a |\n|---|\n| ~~b~~ |\n\n- [x] done', '<Plan>');
  for (const part of ['<table>', '<del>b</del>', 'type="checkbox"', '<title>&lt;Plan&gt;</title>', '<h1>&lt;Plan&gt;</h1>'])
    expect(html).toContain(part);
});
