// @vitest-environment jsdom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { closeImageViewer, getActiveImage } from '../images/image-viewer.ts';
import { loadMarkdownRenderer, Markdown, type MarkdownProps } from './markdown.tsx';

beforeAll(loadMarkdownRenderer);
/** No picture comes into view. */
globalThis.IntersectionObserver = class {
  observe() {}
  disconnect() {}
} as never;
afterEach(() => {
  cleanup();
  closeImageViewer();
});

const draw = async (text: string, props: Partial<MarkdownProps> = {}) => {
  const view = render(<Markdown text={text} highlightCode={false} {...props} />);
  await act(async () => {});
  return view;
};

it.each([
  ['[a](https://a.example "t")', '<a data-tooltip="t" href="https://a.example" rel="noopener noreferrer nofollow">a</a>'],
  ['[a](notes/today)', '<a href="notes/today" rel="noopener noreferrer nofollow">a</a>'],
  ['[a](javascript:alert(1))', '<span class="UNSAFE" data-unsafe-link="true">a</span>'],
  ['[a](//a.example)', '<span class="UNSAFE" data-unsafe-link="true">a</span>'],
  ['![a](data:image/svg+xml;base64,PHN2Zy8+)', '<span class="UNSAFE">a</span>'],
  ['[a](zelu://task/t1)', '<a href="zelu://task/t1" rel="nofollow" data-zelu-deeplink="true">a</a>'],
  [
    '[a](#zelu-deeplink:zelu%3A%2F%2Ftask%2Ft1)',
    '<a href="#zelu-deeplink:zelu%3A%2F%2Ftask%2Ft1" rel="noopener noreferrer nofollow">a</a>',
  ],
  ['a<br>b <b onclick="x()">c</b> <!-- d -->', 'a<br>\nb c '],
  ['<div>\ngone\n</div>\n\nstays', 'stays'],
  ['<quote>\n\nstays\n\n</quote>', 'stays'],
])('draws %s', async (text, html) => {
  const { container } = await draw(text);
  const shown = container.querySelector('p')?.innerHTML ?? container.firstElementChild?.innerHTML;
  expect(shown?.replace(/class="[^"]*Unsafe[^"]*"/, 'class="UNSAFE"')).toBe(html);
});

it('leaves tildes as they are where they strike nothing out', async () => {
  const { container } = await draw('~~a~~ 日本~~語~~ ~5 `~/notes` <https://a.example/~b>', { strikeThrough: false });
  expect(container.textContent).toBe('~~a~~ 日本~~語~~ ~5 ~/notes https://a.example/~b');
  expect(container.querySelector('del')).toBeNull();
  expect(container.querySelector('a')?.getAttribute('href')).toBe('https://a.example/~b');
});

it('turns what a text marks into quotes and topics once it is complete', async () => {
  const text = 'On [Lisbon](zelu://topic/t1): <quote>soon</quote>\n\n<quote>\nnow\n</quote>\n- ';
  const { container, rerender } = await draw(text, { isStreaming: true });
  expect(container.textContent).toContain('On Lisbon: soon');
  expect(container.textContent).toContain('now');
  expect(container.querySelector('a, li, [data-zelu-inline-quote]')).toBeNull();

  await act(async () => rerender(<Markdown text={text} highlightCode={false} />));
  expect(container.querySelector('a')?.getAttribute('href')).toBe('zelu://topic/t1');
  const quotes = [...container.querySelectorAll('[data-zelu-inline-quote]')].map((quote) => quote.textContent?.trim());
  expect(quotes).toEqual(['soon', 'now']);
});

it('keeps an element for each word only while the words appear', async () => {
  const { container } = await draw('Some **new** words', { isStreaming: true });
  expect(container.querySelectorAll('[data-sd-animate]')).toHaveLength(3);
  await vi.waitFor(() => expect(container.querySelector('[data-sd-animate]')).toBeNull(), { timeout: 5000 });
  expect(container.querySelector('[data-streaming] p')?.textContent).toBe('Some new words');
});

it('opens a picture large, but not one that is a link', async () => {
  const { getByAltText } = await draw('![Coast](https://a.example/1.png) [![Map](https://a.example/2.png)](#map)');
  const isScrollPrevented = !fireEvent.keyDown(getByAltText('Coast'), { key: ' ' });
  expect(isScrollPrevented).toBe(true);
  expect(getActiveImage()).toMatchObject({ src: 'https://a.example/1.png', name: 'Coast' });

  closeImageViewer();
  fireEvent.click(getByAltText('Map'));
  expect(getActiveImage()).toBeNull();
});

it.each([
  ['#times', 0],
  ['#times-1', 2],
  ['#größe--preis', 1],
  ['#none', undefined],
])('follows the link %s to its heading, and leaves the page’s address alone', async (href, place) => {
  const { container, getByRole } = await draw(`[Go](${href})\n\n## Times\n\n## Größe & *Preis*\n\n### Times`);
  const shown: Element[] = [];
  Element.prototype.scrollIntoView = function (this: Element) {
    shown.push(this);
  };
  expect(fireEvent.click(getByRole('link'))).toBe(false);
  expect(shown).toEqual(place === undefined ? [] : [container.querySelectorAll('h2, h3')[place]]);
});

it.each([
  ['line', 'a'.repeat(31_000)],
  ['table', `|a|b|\n|-|-|\n${'|1|2|\n'.repeat(1000)}`],
  ['list in lists', `${'- '.repeat(1000)}a`],
  ['row of brackets', ']'.repeat(4000)],
])('shows an endless %s plainly, as it would take minutes to draw', async (_, block) => {
  const { container } = await draw(`# Title\n\n${block}`);
  expect(container.querySelector('[data-markdown-fallback]')?.textContent).toContain(block);
});

it('draws a rule of many dashes', async () => {
  const { container } = await draw(`a\n\n${'- '.repeat(40)}`);
  expect(container.querySelector('hr')).not.toBeNull();
});

it('shows a text plainly while it fails to be drawn', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const renderImage = () => {
    throw new Error('The host failed');
  };
  const { container, rerender } = await draw('**a** ![b](c.png)', { renderImage });
  expect(container.querySelector('[data-markdown-fallback]')?.textContent).toBe('**a** ![b](c.png)');
  expect(logged).toHaveBeenCalled();

  await act(async () => rerender(<Markdown text="**a**" highlightCode={false} renderImage={renderImage} />));
  expect(container.querySelector('[data-markdown-fallback]')).toBeNull();
  expect(container.textContent).toBe('a');
  logged.mockRestore();
});
