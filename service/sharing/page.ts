import type { Page } from '../answers.ts';

/** The pages that public links open, in the type and colours of the application. */

const STYLE = `
  @font-face { font-family: Inter; font-weight: 100 900; font-display: block; src: url(/inter.woff2) format("woff2") }
  :root { color-scheme: light dark; --text: light-dark(#211e1b, #edecef); --quiet: light-dark(#5f5954, #a6a4ab);
    --dot: light-dark(#a39c96, #7a7880); --line: light-dark(#211e1b1f, #ffffff1a); --accent: light-dark(#02646d, #77ced8) }
  body { font: 14px/22px Inter, system-ui, sans-serif; color: var(--text); background: light-dark(#f9f7f5, #161619); margin: 0 }
  main { box-sizing: content-box; max-width: 680px; margin: 0 auto; padding: 72px 24px; overflow-wrap: break-word }
  h1 { font-size: 28px; line-height: 36px; font-weight: 500; letter-spacing: -.02em; margin: 0 0 6px }
  time { display: block; line-height: 20px; color: var(--quiet) }
  .summary { font-size: 16px; line-height: 26px; margin: 24px 0 36px }
  h2 { font-size: 18px; line-height: 26px; font-weight: 500; letter-spacing: -.01em; margin: 36px 0 8px }
  h3, h4, h5, h6 { font-size: 16px; line-height: 24px; font-weight: 500; letter-spacing: -.01em; margin: 24px 0 8px }
  p, ul, ol, pre, blockquote { margin: 0 0 12px } .summary > :last-child, main > :last-child { margin-bottom: 0 }
  ul, ol { padding-left: 20px } li { margin-bottom: 6px } li > :is(ul, ol) { margin: 6px 0 0 } li::marker { color: var(--dot) }
  li:has(> input) { list-style: none } li > input { margin: 0 6px 0 -20px }
  a { color: var(--accent) } blockquote { padding-left: 12px; border-left: 2px solid var(--line); color: var(--quiet) }
  code { font-size: 13px } pre { overflow-x: auto } hr { border: 0; border-top: 1px solid var(--line); margin: 24px 0 }
  .as-written { white-space: pre-wrap; overflow-wrap: anywhere } pre.as-written { font: 13px/20px ui-monospace, monospace }
  h1 + :is(article, section, pre, p, img, audio, video) { margin-top: 24px } article > :first-child { margin-top: 0 }
  table { border-collapse: collapse; font-variant-numeric: tabular-nums; margin: 0 0 12px; display: block; overflow-x: auto }
  :is(th, td) { padding: 4px 16px 4px 0; vertical-align: top } th:not([align]) { text-align: left } th { font-weight: 500; color: var(--quiet) }
  td { border-top: 1px solid var(--line) }
  .tagline { font-size: 16px; line-height: 26px; margin: 0 0 24px } .quiet, small, dt { color: var(--quiet) }
  dl { display: grid; grid-template-columns: 88px 1fr; gap: 8px 12px; margin: 0 0 24px } dd { margin: 0 }
  .open { display: inline-block; padding: 6px 14px; border-radius: 12px; background: light-dark(#06717a, #13808a); color: #fff;
    font-weight: 500; text-decoration: none } .open:hover { background: light-dark(#00616a, #01727c) }
  :focus-visible { outline: 2px solid var(--accent); outline-offset: 2px }
  .example { padding: 16px; border-radius: 12px; background: light-dark(#fff, #202024); margin: 0 0 12px }
  .example > small { display: block; font-size: 12px; line-height: 16px; margin: 0 0 8px } .example > small + h2 { margin-top: 0 } :is(.example, .example > blockquote) > :last-child { margin-bottom: 0 }
  :is(img, video) { display: block; max-width: 100%; border-radius: 12px } audio { display: block; width: 100% }
  .wide { box-sizing: border-box; max-width: none; height: 100vh; padding: 24px; display: flex; flex-direction: column; gap: 16px }
  .wide h1 { font-size: 18px; line-height: 26px; margin: 0 } iframe { flex: 1; border: 0; border-radius: 12px; background: #fff }`;

/** Title and content are HTML. A "wide" page fills the window. */
export const sharedPage = (title: string, content: string, form = ''): Page => ({
  html: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; font-src 'self'; img-src 'self'; media-src 'self'; frame-src 'self'">
<title>${title}</title><style>${STYLE}</style><main class="${form}">${content}</main></html>`,
});

const GONE = 'This link has expired.';

/** For a link that opens nothing any more, or never did. */
export const expiredPage = sharedPage(GONE, `<h1>${GONE}</h1>`);
