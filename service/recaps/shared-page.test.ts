/*
 * Checks the line of time against a fixed moment and zone, and that a title can't bring markup
 * into the page.
 */
import { expect, it } from 'vitest';
import { describeTime, recapPage } from './shared-page.ts';

/**
 * Lasts 45 minutes by the clock but has 40:29 stored, so "40 min" shows which of the two counts.
 * Berlin is at UTC+2 in May.
 */
const meeting = {
  ...{ id: '', started_at: Date.UTC(2026, 4, 5, 8, 30) / 1000, end_at: Date.UTC(2026, 4, 5, 9, 15) / 1000 },
  ...{ stored_ms: 40 * 60_000 + 29_000, time_zone: 'Europe/Berlin' },
};

it('tells the time as it was at the place of the session, as far as that is known', () => {
  const now = Date.UTC(2026, 4, 6) / 1000;
  expect(describeTime(meeting, now)).toBe('Tue, May 5 · 10:30 – 11:15 am · 40 min');
  // Now 21:30 to 22:15 UTC, which crosses midnight in Berlin.
  const late = { ...meeting, started_at: meeting.started_at - 11 * 3600, end_at: meeting.end_at - 11 * 3600 };
  expect(describeTime(late, now)).toBe('Mon, May 4 · 11:30 pm – 12:15 am · 40 min');
  // So a device calls its zone that has no valid one.
  expect(describeTime({ ...meeting, time_zone: 'Etc/Unknown' }, now)).toContain('40 min');
});

it('escapes the title', () => {
  const { html } = recapPage({ ...meeting, title: '<i>Plan</i>', summary: '', body: '' });
  expect(html).toContain('<title>&#60;i&#62;Plan&#60;/i&#62;</title>');
});
