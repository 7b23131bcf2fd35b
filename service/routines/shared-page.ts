import type { Page } from '../answers.ts';
import { markdownToHtml } from '../language/read-markdown.ts';
import { sharedPage } from '../sharing/page.ts';
import { escapeHtml } from '../site-page.ts';
import { toSnapshot } from './shared-copy.ts';
import type { PreparedCopy } from './shares.ts';

/** The page of a shared routine: the same as the sheets show, and the way into Zelu. */

const GONE = 'This shared routine is no longer available';

const LABELS: Readonly<Record<string, string>> = { message: 'Message', watch: 'Watch', live_tip: 'Listening cues' };

export function routinePage(key: string, copy: PreparedCopy | undefined): Page {
  if (!copy) return sharedPage(GONE, `<h1>${GONE}</h1><p>Ask the person who shared it for a new link.</p>`);
  const { name, tagline, trigger_text, reads, samples } = toSnapshot(copy.content);
  const title = escapeHtml(name);
  const facts = { Trigger: trigger_text || 'Runs during listening', Reference: reads };
  const rows = Object.entries(facts).map(([label, value]) => `<dt>${label}</dt><dd>${escapeHtml(value)}</dd>`);
  const examples = samples.map(({ kind, when, markdown }) => {
    const caption = [LABELS[kind], when].filter(Boolean).join(' · ');
    return `<section class="example"><small>${escapeHtml(caption)}</small>${markdownToHtml(markdown)}</section>`;
  });
  return sharedPage(
    title,
    `<h1>${title}</h1><p class="tagline">${escapeHtml(tagline)}</p><dl>${rows.join('')}</dl>
<a class="open" href="zelu://routine-share?k=${escapeHtml(encodeURIComponent(key))}">Open in Zelu</a>
<h2>Examples</h2>${examples.join('')}<p class="quiet">All people and events in these examples are fictional.</p>`,
  );
}
