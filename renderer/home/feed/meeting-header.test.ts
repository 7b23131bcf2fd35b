import { expect, it } from 'vitest';
import type { HomeMeetingItem } from '../../../common/home-feed.ts';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { homeMeetingListeningChat, meetingTag, participantSummary, presentHomeMeetingHeader, withDay } from './meeting-header.ts';

setupI18n([], { language: 'en' });

const NOW = Date.UTC(2026, 4, 6, 10);
const at = (hour: number, minute = 0) => Date.UTC(2026, 4, 6, hour, minute) / 1000;

const meeting = (fields: object): HomeMeetingItem =>
  ({
    ...{ kind: 'meeting', phase: 'upcoming', display_at: at(9), participant_labels: [], participant_count: 0 },
    ...{ starts_at: null, ends_at: null, covered_from: null, covered_to: null, recording: null },
    ...fields,
  }) as unknown as HomeMeetingItem;

const meet = { starts_at: at(11), ends_at: at(12, 15), participant_labels: ['Ann', ' ', 'Bo', 'Cy'], participant_count: 5 };

it.each<[string, object, string | null]>([
  ['a meeting', { ...meet, calendar_source: 'google_calendar' }, 'Today, 11:00 am – 12:15 pm · Ann, Bo +3 · Google'],
  ['a meeting that lasts for days', { starts_at: at(9), ends_at: at(57) }, 'Today, 9:00 am – May 8, 9:00 am'],
  ['a meeting that has only a beginning', { starts_at: at(35), calendar_source: 'other' }, 'Tomorrow, 11:00 am'],
  ['what was heard', { ...meet, kind: 'listening', covered_from: at(9), covered_to: at(9, 30) }, 'Today, 9:00 – 9:30 am · Ann, Bo +3'],
  ['what was heard in a meeting', { kind: 'listening', starts_at: at(9) }, 'Today, 9:00 am'],
  ['something without a time', { participant_count: 4 }, '+4'],
  ['something of which nothing is known', {}, null],
])('tells of %s', (_, fields, meta) => {
  expect(presentHomeMeetingHeader(meeting(fields), 'en', NOW, 'UTC').header.meta).toBe(meta);
});

it('shows the day in the zone of the feed', () => {
  const { avatar } = presentHomeMeetingHeader(meeting({ starts_at: at(23) }), 'en', NOW, 'Asia/Tokyo');
  expect(avatar).toEqual({ kind: 'calendar', weekday: 'THU', day: '7' });
});

it.each([
  ['en', [2025, 11, 30], 'Dec 30, 2025, 4 pm'],
  ['en', [2026, 2, 4], 'Mar 4, 4 pm'],
  ['en', [2026, 4, 5], 'Yesterday, 4 pm'],
  ['ja', [2026, 4, 6], '今日 4 pm'],
] as const)('writes a day before a time in "%s"', (locale, [year, month, day], text) => {
  expect(withDay(new Date(Date.UTC(year, month, day)), '4 pm', locale, NOW, 'UTC')).toBe(text);
});

it('counts those who are not named', () => {
  expect([participantSummary({ participant_labels: [' ', 'Ann'] }), participantSummary({})]).toEqual(['Ann', '']);
});

const soon = (seconds: number) => ({ starts_at: NOW / 1000 + seconds });
it.each<[string, object, string | undefined]>([
  ['in 125 seconds', soon(125), 'Starts in 3m'],
  ['in twenty minutes', soon(1200), 'Starts in 20m'],
  ['later', soon(1201), undefined],
  ['now', { ...soon(-60), ends_at: at(11) }, 'Happening now'],
  ['and has ended', { ...soon(-60), ends_at: at(10) }, undefined],
  ['at a time that nobody knows', {}, undefined],
  ['now, at a time that nobody knows', { phase: 'happening_now' }, 'Happening now'],
  ['and has its recap', { ...soon(-60), phase: 'recap_ready' }, undefined],
  ['and is heard', { phase: 'listening' }, 'Listening'],
])('marks a meeting that begins %s', (_, fields, title) => {
  expect(meetingTag(meeting(fields), NOW)?.title).toBe(title);
});

const recording = { namespace: 'listening', listening_id: 7 };
const session = { phase: 'recording', session: { listening_id: 7, chat_id: 3 }, ownerLinkStage: null };
it.each<[string, object, object, number | null]>([
  ['its session', { recording }, {}, 3],
  ['its session, known by its chat', { recording: { namespace: 'legacy_chat', listening_chat_id: 3 } }, {}, 3],
  ['another session', { recording: { ...recording, listening_id: 8 } }, {}, null],
  ['a session of an unknown kind', { recording: { ...recording, namespace: 'toString' } }, {}, null],
  ['a session that is ending', { recording }, { phase: 'stopping' }, null],
  ['a session that has lost its device', { recording }, { ownerLinkStage: 'ended' }, null],
  ['a session without a chat', { recording }, { session: { listening_id: 7, chat_id: 0 } }, null],
  ['no session', { recording }, { session: null }, null],
  ['a session that is over', { recording, phase: 'recap_ready' }, {}, null],
])('finds the chat of %s', (_, fields, state, chat) => {
  const live = { ...session, ...state } as Parameters<typeof homeMeetingListeningChat>[1];
  expect(homeMeetingListeningChat(meeting({ phase: 'listening', ...fields }), live)).toBe(chat);
});
