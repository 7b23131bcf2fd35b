import { asRecord, cleanText, firstText, lookUp } from '../../../../common/loose-values.ts';
import { ActionRow } from '../action-row.tsx';
import { type CardRendererProps, translate } from '../card-context.ts';
import { CardHeader, CardPreview, CardPreviewRow, CardProgress } from '../frame/card-frame.tsx';
import { normalizeCardHeaderStatus } from '../frame/card-status.ts';
import { fillIn, listOf, TypedCard, timestampLabel } from './typed-card.tsx';

/** Cards that report one thing: a header, a few rows, and what can be done about it. */

export function WeatherCardRenderer({ props, ctx, appearance }: CardRendererProps) {
  const condition = cleanText(props.condition);
  const [temperature, high, low, aqi] = [props.temperature, props.high, props.low, props.aqi].map((value) => cleanText(value) || '–');
  return (
    <TypedCard appearance={appearance}>
      <CardHeader
        status="insight"
        context={cleanText(props.city) || translate(ctx, 'chat.card.weather.city')}
        headline={`${temperature}°`}
        timestamp={translate(ctx, `chat.card.weather.${condition || 'unknown'}`, condition || '—')}
      />
      <CardPreview>
        <CardPreviewRow label={translate(ctx, 'chat.card.weather.highLow')} value={`${high}° / ${low}°`} />
        <CardPreviewRow label={translate(ctx, 'chat.card.weather.aqi')} value={`AQI ${aqi}`} />
      </CardPreview>
    </TypedCard>
  );
}

export function MeetingCardRenderer({ card, props, ctx, busy, appearance }: CardRendererProps) {
  const participants = listOf(props.participants).map(cleanText).filter(Boolean);
  return (
    <TypedCard appearance={appearance}>
      <CardHeader
        status={normalizeCardHeaderStatus(props.status) ?? 'inProgress'}
        context={cleanText(props.timeRange) || translate(ctx, 'chat.card.meeting.allDay')}
        headline={cleanText(props.headline) || translate(ctx, 'chat.card.meeting.title')}
        timestamp={cleanText(props.location) || translate(ctx, 'chat.card.meeting.online')}
      />
      {participants.length > 0 && (
        <CardPreview>
          <CardPreviewRow label={translate(ctx, 'chat.card.meeting.participants')} value={participants.join(', ')} />
        </CardPreview>
      )}
      <ActionRow card={card} ctx={ctx} actions={listOf(props.actions)} defaultVariant="primary" busy={busy} />
    </TypedCard>
  );
}

export function AlertCardRenderer({ card, props, ctx, busy, appearance }: CardRendererProps) {
  const severity = cleanText(props.severity);
  const isCritical = severity === 'critical';
  return (
    <TypedCard appearance={appearance}>
      <CardHeader
        status={isCritical || severity === 'warning' ? 'failed' : 'needYou'}
        context={cleanText(props.source) || translate(ctx, 'chat.card.alert.source')}
        headline={cleanText(props.headline) || translate(ctx, 'chat.card.alert.title')}
        timestamp={timestampLabel(ctx, props.timestamp)}
      />
      <CardPreview variant={isCritical ? 'warning' : 'default'}>
        <CardPreviewRow
          label={translate(ctx, 'chat.card.alert.detail')}
          value={cleanText(props.message) || translate(ctx, 'chat.card.alert.noDetail')}
        />
      </CardPreview>
      <ActionRow card={card} ctx={ctx} actions={listOf(props.actions)} defaultVariant="secondary" busy={busy} />
    </TypedCard>
  );
}

const MILESTONE_KEYS: Readonly<Record<string, string>> = { done: 'chat.card.status.done', in_progress: 'chat.card.status.inProgress' };

export function StatusCardRenderer({ props, ctx, appearance }: CardRendererProps) {
  const { owner, deadline } = asRecord(props.meta) ?? {};
  const title = translate(ctx, 'chat.card.status.title');
  const percent = Math.min(100, Math.max(0, Number(props.progress) || 0));
  const milestones = listOf(props.milestones)
    .map(asRecord)
    .filter((entry) => entry !== undefined);
  return (
    <TypedCard appearance={appearance}>
      <CardHeader
        status="inProgress"
        context={cleanText(owner) ? fillIn(translate(ctx, 'chat.card.status.owner'), 'owner', cleanText(owner)) : title}
        headline={cleanText(props.headline) || title}
        timestamp={cleanText(deadline) && fillIn(translate(ctx, 'chat.card.status.deadline'), 'deadline', cleanText(deadline))}
      />
      <CardProgress value={percent} label={fillIn(translate(ctx, 'chat.card.status.progress'), 'pct', String(Math.round(percent)))} />
      {milestones.length > 0 && (
        <CardPreview>
          {milestones.map(({ label, status }, index) => (
            <CardPreviewRow
              // biome-ignore lint/suspicious/noArrayIndexKey: milestones have nothing else of their own
              key={index}
              label={cleanText(label)}
              value={translate(ctx, lookUp(MILESTONE_KEYS, cleanText(status)) ?? 'chat.card.status.todo')}
            />
          ))}
        </CardPreview>
      )}
    </TypedCard>
  );
}

export function MessageCardRenderer({ card, props, ctx, busy, appearance }: CardRendererProps) {
  const isUnread = props.unread === true || props.unread === 'true';
  return (
    <TypedCard appearance={appearance}>
      <CardHeader
        status={isUnread ? 'needYou' : 'suggestion'}
        context={cleanText(props.sender) || translate(ctx, 'chat.card.message.sender')}
        headline={firstText(props, ['content', 'headline']) || translate(ctx, 'chat.card.message.new')}
        timestamp={timestampLabel(ctx, props.time ?? props.timestamp)}
        isDot={isUnread}
      />
      <ActionRow card={card} ctx={ctx} actions={listOf(props.actions)} defaultVariant="secondary" busy={busy} />
    </TypedCard>
  );
}
