import type { Page } from '../answers.ts';
import { markdownToHtml } from '../language/read-markdown.ts';
import { describeClock, describeDay } from '../language/wall-clock.ts';
import { escapeHtml } from '../site-page.ts';
import { titleOf } from './recaps.ts';
import type { SharedRecap } from './share.ts';
import { minutesOf } from './stretches.ts';

/** The recap's page as its link shows it: the text alone, in the type and colours of the application. */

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
  a { color: var(--accent) } blockquote { padding-left: 12px; border-left: 2px solid var(--line); color: var(--quiet) }
  code { font-size: 13px } pre { overflow-x: auto } hr { border: 0; border-top: 1px solid var(--line); margin: 24px 0 }
  .as-written { white-space: pre-wrap }`;

const page = (title: string, content: string): Page => ({
  html: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; font-src 'self'">
<title>${title}</title><style>${STYLE}</style><main>${content}</main></html>`,
});

const GONE = 'This link has expired.';

/** "Tue, May 5 · 10:30 – 11:15 am · 45 min", as in the application. */
export function describeTime(recap: Omit<SharedRecap, 'title' | 'summary' | 'body'>, now = Date.now() / 1000): string {
  const { started_at, end_at, time_zone } = recap;
  const [start, end] = [describeClock(started_at, time_zone), describeClock(end_at, time_zone)];
  const period = end.slice(-3);
  const hours = `${start.endsWith(period) ? start.slice(0, -3) : start} – ${end}`;
  const minutes = minutesOf(recap, recap);
  return [describeDay(started_at, now, time_zone, 'short'), hours, ...(minutes > 0 ? [`${minutes} min`] : [])].join(' · ');
}

/** The page of a link, also of one that opens nothing any more. */
export function recapPage(recap: SharedRecap | undefined): Page {
  if (!recap) return page(GONE, `<h1>${GONE}</h1>`);
  const title = escapeHtml(titleOf(recap));
  const summary = recap.summary && `<div class="summary">${markdownToHtml(recap.summary)}</div>`;
  return page(title, `<h1>${title}</h1><time>${describeTime(recap)}</time>${summary}${markdownToHtml(recap.body)}`);
}
