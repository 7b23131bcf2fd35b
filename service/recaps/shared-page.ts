/*
 * Builds the page for a shared recap. recapPage escapes the title, turns summary and body from
 * Markdown into HTML, and puts the line from describeTime between heading and text.
 */
import type { Page } from '../answers.ts';
import { markdownToHtml } from '../language/read-markdown.ts';
import { describeClock, describeDay } from '../language/wall-clock.ts';
import { sharedPage } from '../sharing/page.ts';
import { escapeHtml } from '../site-page.ts';
import { titleOf } from './recaps.ts';
import type { SharedRecap } from './share.ts';
import { minutesOf } from './stretches.ts';

/** The recap's page as its link shows it: the text alone. */

/** "Tue, May 5 · 10:30 – 11:15 am · 45 min", as in the application. */
export function describeTime(recap: Omit<SharedRecap, 'title' | 'summary' | 'body'>, now = Date.now() / 1000): string {
  const { started_at, end_at, time_zone } = recap;
  const [start, end] = [describeClock(started_at, time_zone), describeClock(end_at, time_zone)];
  // The last three characters are the space and "am" or "pm". "10:30 am" and "11:15 am" share
  // them, so the start drops its own; "11:30 pm" and "12:15 am" differ, so both stay.
  const period = end.slice(-3);
  const hours = `${start.endsWith(period) ? start.slice(0, -3) : start} – ${end}`;
  const minutes = minutesOf(recap, recap);
  // With no full minute to tell, the last part is left out along with its dot.
  return [describeDay(started_at, now, time_zone, 'short'), hours, ...(minutes > 0 ? [`${minutes} min`] : [])].join(' · ');
}

export function recapPage(recap: SharedRecap): Page {
  // Escaped once for both places, as sharedPage gets it ready for the title element.
  const title = escapeHtml(titleOf(recap));
  const summary = recap.summary && `<div class="summary">${markdownToHtml(recap.summary)}</div>`;
  return sharedPage(title, `<h1>${title}</h1><time>${describeTime(recap)}</time>${summary}${markdownToHtml(recap.body)}`);
}
