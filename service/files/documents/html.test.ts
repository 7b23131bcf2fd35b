import { expect, it } from 'vitest';
import { textOfHtml } from './html.ts';

it.each([
  [
    '<title>Groups</title><P\nCLASS="x"\n>Who is in <TT>plugdev</TT\n> can mount &amp; eject.</P>',
    'Groups|Who is in plugdev can mount & eject.',
  ],
  ['<style>p > a { color: red }</style><script>if (1 <a) "<p>x</p>"</script><p>Seen</p>', 'Seen'],
  ['<!-- <p>Old</p> > --><p>New<!----> and 1 < 2</p>', 'New and 1 < 2'],
  ['<table><tr><td>Hall</td><td>900</td></tr></table>', 'Hall\t900'],
])('reads %j', (html, text) => {
  const lines = textOfHtml(html).split(/\s*\n\s*/);
  expect(lines.join('|').trim()).toBe(text);
});

it('takes no longer for a page that never ends what it begins', () => {
  expect(textOfHtml('<!--<script '.repeat(150_000))).toBe('');
});
