import { PREVIEW_SOURCES } from './addresses.ts';
import { writePolicy } from './content-security-policy.ts';

/**
 * HTML files as a frame shows them, be it in the application or on the page of a shared file. Whoever wrote them may run scripts
 * there, but reaches neither a server nor anything around the frame.
 */

/** The largest document that is shown. */
export const MAX_HTML_PREVIEW_BYTES = 50 * 1024 * 1024;

export const HTML_PREVIEW_CONTENT_SECURITY_POLICY = writePolicy({
  'default-src': ["'none'"],
  'script-src': ["'unsafe-inline'", ...PREVIEW_SOURCES.scripts],
  'style-src': ["'unsafe-inline'", ...PREVIEW_SOURCES.styles],
  'font-src': ['data:', ...PREVIEW_SOURCES.fonts],
  'img-src': ['data:', 'blob:'],
  'media-src': ['data:', 'blob:'],
  'connect-src': ["'none'"],
  'worker-src': ["'none'"],
  'frame-src': ["'none'"],
  'object-src': ["'none'"],
  'manifest-src': ["'none'"],
  'base-uri': ["'none'"],
  'form-action': ["'none'"],
  sandbox: ['allow-scripts'],
});

/** The file's own type doesn't count: what is asked for here is always shown as HTML. */
export const htmlPreviewResponseHeaders = {
  'Cache-Control': 'no-store',
  'Content-Security-Policy': HTML_PREVIEW_CONTENT_SECURITY_POLICY,
  'Content-Type': 'text/html; charset=utf-8',
  'Referrer-Policy': 'no-referrer',
  'X-Content-Type-Options': 'nosniff',
} as const;

/** What a frame gets for the text of an HTML file. */
export const htmlPreview = (html: string): string => keepWithin(repairLegacySlideViewer(html));

/** Other pages can't be shown in the frame, so a click on a link to one would only replace the document by an error. */
const LINK_GUARD = `<script>(() => {
  document.currentScript.remove();
  const pageOf = (address) => address.split('#')[0];
  const keep = (event) => {
    const link = event.composedPath().find(({ localName }) => localName === 'a' || localName === 'area');
    const address = link?.href?.baseVal ?? link?.href;
    if (!address || /^javascript:/i.test(address)) return;
    if (!URL.canParse(address, location.href) || pageOf(new URL(address, location.href).href) !== pageOf(location.href)) event.preventDefault();
  };
  addEventListener('click', keep, true);
})()</script>`;

/** What may stand before the first element. A script in front of the document type would change how browsers lay the page out. */
const PROLOGUE = /^(?:\s|<!--[\s\S]*?-->|<\?[^>]*>)*(?:<!doctype[^>]*>)?/i;

function keepWithin(html: string): string {
  const { length } = PROLOGUE.exec(html)?.[0] ?? '';
  return html.slice(0, length) + LINK_GUARD + html.slice(length);
}

/** Older decks name the slide that shows by a class, but have no rules that hide the others. */
const LEGACY_SLIDE_VIEWER_STYLE = `<style data-zelu-legacy-slide-repair>
html, body { width: 100%; height: 100%; margin: 0; overflow: hidden; background: #111 }
#stage { position: fixed; inset: 0; display: flex; align-items: center; justify-content: center; overflow: hidden }
#deck { position: relative; flex: none; width: 1280px; height: 720px }
.slide { position: absolute; inset: 0; width: 1280px; height: 720px; opacity: 0; visibility: hidden; pointer-events: none;
  transform: translateX(24px); transition: opacity .35s, transform .35s, visibility .35s }
.slide.before { transform: translateX(-24px) }
.slide.active { opacity: 1; visibility: visible; pointer-events: auto; transform: none }
#progress { position: fixed; top: 0; left: 0; z-index: 10; height: 3px; background: var(--accent, #3b82f6); transition: width .3s }
#controls { position: fixed; bottom: 20px; left: 50%; z-index: 10; display: flex; align-items: center; gap: 8px; padding: 6px 10px;
  border-radius: 999px; color: #fff; background: rgb(0 0 0 / .6); transform: translateX(-50%); transition: opacity .4s }
#controls.hidden { opacity: 0; pointer-events: none }
#controls button { width: 30px; height: 30px; padding: 0; border: 0; border-radius: 50%; color: inherit; background: transparent; cursor: pointer }
#page-indicator { min-width: 64px; text-align: center; font-variant-numeric: tabular-nums }
</style>`;

/** These never look beyond the next tag or block, however long a document without any is. */
const SLIDE = /<section(?=\s)[^<>]*\sclass=(?:"[^"<>]*\bslide\b|'[^'<>]*\bslide\b)/i;
const ACTIVE_SLIDE_RULE = /\.slide\.active\s*\{[^{}]*(?<![\w-])visibility\s*:\s*visible/i;
const VIEWER_IDS = ['stage', 'deck', 'controls', 'page-indicator', 'btn-next'];

export function repairLegacySlideViewer(html: string): string {
  const needsRepair = VIEWER_IDS.every((id) => html.includes(`id="${id}"`)) && SLIDE.test(html) && !ACTIVE_SLIDE_RULE.test(html);
  return needsRepair ? html.replace(/<\/head\s*>/i, (end) => `${LEGACY_SLIDE_VIEWER_STYLE}\n${end}`) : html;
}
