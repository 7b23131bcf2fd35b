import { type ComponentProps, useMemo, useState } from 'react';
import type { AgendaDay, AgendaMeeting, AgendaRecap } from '../../../../common/calendar/agenda.ts';
import { ForYouCalendarCard } from '../../../../renderer/agenda/agenda-card.tsx';
import { mapAgendaDay } from '../../../../renderer/agenda/agenda-day.ts';
import { Row } from '../row.tsx';

const HOUR = 60 * 60;
const NOW = Math.floor(Date.UTC(2026, 4, 6, 10, 36) / 1000);

const recap = (id: number, title: string, fields: Partial<AgendaRecap> = {}): AgendaRecap => ({
  ...{ listening_chat_id: id, recap_kind: 'session', recap_id: null, status: 'ready', title, summary: '', object_id: String(id) },
  ...{ retryable: false, ...fields },
});
const meeting = (title: string, hours: number, fields: Partial<AgendaMeeting> = {}): AgendaMeeting => ({
  ...{ occurrence_key: title, title, starts_at: NOW + hours * HOUR, ends_at: NOW + (hours + 0.75) * HOUR },
  ...{ is_all_day: false, recaps: [], ...fields },
});
const prepared = { state: 'ready', resource: { resource_id: 'a', title: 'Design review.md' } } as const;
const canPrepare = { available_actions: ['prepare_with_zelu'], handoff_action: 'zelu://action/message?text=Prepare' };
const FAILED = { status: 'failed', retryable: true } as const;

const EVENTS = [
  meeting('Offsite in Lisbon', -10, { is_all_day: true }),
  meeting('Design review with Lisbon', -3, { prep: prepared, recaps: [recap(1, 'Design review'), recap(2, 'Second half')] }),
  meeting('Hiring sync', -2, { recaps: [recap(3, 'Hiring sync', FAILED)] }),
  meeting('Weekly planning', -0.3, { prep: prepared, recaps: [recap(4, '', { status: 'processing' })] }),
  meeting('Call with the travel desk', 0.4, canPrepare),
  meeting('One to one with Priya', 3, { prep: prepared }),
];

type Props = Partial<ComponentProps<typeof ForYouCalendarCard>> & {
  events?: readonly AgendaMeeting[];
  status?: AgendaDay['calendar_status'];
};

function Day({ events = EVENTS, status = 'ok', ...props }: Props) {
  const [last, setLast] = useState('');
  const day = useMemo(() => {
    const date = '2026-05-06';
    const answer = {
      date,
      timezone: 'UTC',
      events,
      listening_entries: [],
      calendar_status: status,
      generated_at: 0,
      source_watermarks: {},
    };
    return mapAgendaDay(answer, date, new Date(NOW * 1000), 'UTC', 'en');
  }, [events, status]);
  const note =
    (name: string) =>
    (...values: unknown[]) =>
      setLast([name, ...values].join(' '));
  return (
    <div style={{ width: 320, height: props.loading || events.length < 3 ? undefined : 420, display: 'flex', flexDirection: 'column' }}>
      <ForYouCalendarCard
        day={day}
        onOpenPrep={note('prep')}
        onOpenRecap={note('recap')}
        onPrepare={note('prepare')}
        onRetryRecap={note('retry')}
        onRetry={note('read')}
        onToday={note('today')}
        onPreviousDay={note('previous')}
        onNextDay={note('next')}
        {...props}
      />
      <output aria-label="Agenda">{last}</output>
    </div>
  );
}

export const Agenda = () => (
  <Row label="Days">
    <Day />
    <Day events={EVENTS.slice(4)} status="partial" />
    <Day events={[]} />
    <Day events={[]} failed />
    <Day events={[]} loading />
  </Row>
);
