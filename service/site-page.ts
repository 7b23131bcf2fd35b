import type { Page } from './answers.ts';

/** Text as HTML shows it, also within the quotes of an attribute. */
export const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

const STYLE = `
  :root { color-scheme: light dark; --page: light-dark(#f6f4f2, #1d1b1a); --card: light-dark(#fff, #282523); --text: light-dark(#211e1b, #f3efeb);
    --quiet: light-dark(#6a635d, #aaa29b); --line: light-dark(#dcd6d0, #46413d); --accent: light-dark(#1d5c63, #7fc2c9) }
  body { font: 15px/1.5 system-ui, sans-serif; color: var(--text); background: var(--page); margin: 0; min-height: 100vh; display: grid; place-items: center }
  main { box-sizing: border-box; width: min(380px, 100vw - 32px); padding: 32px; border-radius: 16px; background: var(--card);
    overflow-wrap: anywhere }
  h1 { font-size: 20px; line-height: 1.3; margin: 0 0 4px } p { margin: 0 0 24px; color: var(--quiet) }
  [role=alert] { color: light-dark(#a3291f, #f0a59c) } [role]:empty { display: none } main > :last-child { margin-bottom: 0 }
  label { display: block; margin: 0 0 16px; font-size: 13px; color: var(--quiet) }
  input { box-sizing: border-box; display: block; width: 100%; margin-top: 4px; padding: 9px 12px; font: inherit; font-size: 15px; color: var(--text);
    background: transparent; border: 1px solid var(--line); border-radius: 8px }
  details { margin: 0 0 12px; color: var(--quiet) } summary { cursor: pointer } strong { color: var(--text) } details p { margin: 8px 0 24px }
  footer { display: flex; justify-content: flex-end; gap: 8px; margin-top: 24px }
  :is(button, footer a) { font: inherit; font-weight: 550; padding: 8px 18px; border-radius: 8px; border: 0; background: transparent; color: var(--text);
    text-decoration: none; cursor: pointer }
  :is(button[type=submit], footer a) { background: var(--accent); color: var(--card) }
  ::file-selector-button { font: inherit; font-size: 13px; font-weight: 550; padding: 4px 10px; margin-right: 10px; border: 0; border-radius: 6px;
    background: var(--line); color: var(--text); cursor: pointer }
  :is(input, button, a, summary):focus-visible { outline: 2px solid var(--accent); outline-offset: 1px }`;

/** A page of the web sites that the service plays: one card on quiet paper. Title and content are HTML. */
export const sitePage = (title: string, content: string): Page => ({
  html: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><style>${STYLE}</style><main>${content}</main></html>`,
});
