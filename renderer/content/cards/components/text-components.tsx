import Calendar from 'lucide-react/icons/calendar';
import CircleAlert from 'lucide-react/icons/circle-alert';
import { createElement, type ReactNode } from 'react';
import type { JsonRecord } from '../../../../common/loose-values.ts';
import { isSafeHref } from '../../../ui/links/url-safety.ts';
import { Markdown } from '../../markdown/markdown.tsx';
import { translate } from '../card-context.ts';
import type { GeneratedComponent } from '../model/card-payload.ts';
import { SlotProgressBar, SlotStepProgress } from '../slots/progress.tsx';
import {
  SlotBulletedList,
  SlotDiffHighlight,
  SlotKvRowGroup,
  SlotMessageThread,
  SlotNumberedList,
  SlotQuoteExcerpt,
  SlotTextExcerpt,
} from '../slots/text.tsx';
import { GenericImage } from './card-image.tsx';
import styles from './components.module.css';
import { type Draw, type Drawing, MOST_ITEMS, maxItems, truncate } from './drawing.tsx';
import {
  asNumber,
  calendarDate,
  clampIndent,
  displayText,
  explicitSpansFromProps,
  firstGiven,
  itemText,
  itemTexts,
  listItemView,
  normalizeProgressPercent,
  recordsOf,
  type Span,
  safeParseArray,
  spansFromProps,
} from './values.ts';

/** Components that are read. */

/** The text, or nothing where there is none: slots leave out what is nothing. */
const orNothing = (text: string) => text || undefined;

const renderImage = (url: string, alt: string) => <GenericImage url={url} alt={alt} />;

const MarkdownText = ({ text, component }: { text: string; component: GeneratedComponent }) => (
  <Markdown text={text} appear={false} selectable={!component.action} renderImage={renderImage} />
);

export const InlineSpans = ({ spans }: { spans: readonly Span[] }) => (
  <>
    {spans.map((span, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the same text can come twice
      <InlineSpan key={`${span.text}#${index}`} {...span} />
    ))}
  </>
);

function InlineSpan({ text, bold, italic, code, link }: Span) {
  const looks = [code && 'code', italic && 'em', bold && 'strong'].filter((look) => typeof look === 'string');
  const content = looks.reduce<ReactNode>((inner, look) => createElement(look, null, inner), text);
  if (!link || !isSafeHref(link)) return content;
  return (
    <a href={link} target="_blank" rel="noopener noreferrer">
      {content}
    </a>
  );
}

/** The text of a component, where it has any. Single runs with a look of their own count more than markdown. */
function contentOf({ component, props }: Drawing, cut: boolean): ReactNode {
  const markdown = displayText(props.markdown);
  const explicit = explicitSpansFromProps(props);
  const spans = spansFromProps(props, explicit);
  if (markdown && explicit.length === 0) {
    return <MarkdownText text={cut ? truncate(markdown, component) : markdown} component={component} />;
  }
  return spans.length > 0 ? <InlineSpans spans={spans} /> : null;
}

export const drawText: Draw = (drawing) => {
  const content = contentOf(drawing, false);
  return content && <div className={styles.text}>{content}</div>;
};

export const drawTextExcerpt: Draw = (drawing) => {
  const content = contentOf(drawing, true);
  const maxRows = drawing.component.displayLimits?.maxRows;
  return content && <SlotTextExcerpt clampLines={maxRows && Math.max(1, Math.floor(maxRows))}>{content}</SlotTextExcerpt>;
};

export const drawQuoteExcerpt: Draw = (drawing) => {
  const content = contentOf(drawing, true);
  const { attribution, author, timestamp } = drawing.props;
  const source = [author, timestamp].flatMap((part) => displayText(part) || []).join(' · ');
  return content && <SlotQuoteExcerpt quote={content} attribution={orNothing(displayText(attribution) || (source && `— ${source}`))} />;
};

const letter = (count: number) => `${String.fromCharCode(97 + ((count - 1) % 26))}.`;

/** The entries of a list, each followed by its children. */
function listItems({ component, props }: Drawing) {
  const entries = safeParseArray(props.items)
    .map(listItemView)
    .filter(({ text, children }) => text || children.length > 0)
    .slice(0, maxItems(component, 6));
  const draw = (text: string) => text && <MarkdownText text={truncate(text, component)} component={component} />;
  let top = 0;
  let nested = 0;
  const items = entries.flatMap(({ text, indent, marker, children }) => {
    if (indent === 0) {
      top++;
      nested = 0;
    } else {
      nested++;
    }
    const counted = indent === 0 ? `${top}.` : letter(nested);
    const below = children.map((child, index) => ({ text: draw(child), indent: clampIndent(indent + 1), marker: letter(index + 1) }));
    return [{ text: draw(text), indent, marker: marker || counted }, ...below];
  });
  return items.slice(0, MOST_ITEMS);
}

export const drawNumberedList: Draw = (drawing) => {
  const items = listItems(drawing);
  return items.length > 0 && <SlotNumberedList items={items} />;
};

export const drawBulletedList: Draw = (drawing) => {
  const items = listItems(drawing);
  return items.length > 0 && <SlotBulletedList items={items} />;
};

const displayValue = (value: unknown): string =>
  typeof value === 'boolean' ? String(value) : itemText(value) || itemTexts(value).join(', ');

export const drawKvRowGroup: Draw = ({ component, props }) => {
  const rows = recordsOf(props.rows).slice(0, maxItems(component, 6));
  return rows.length > 0 && <SlotKvRowGroup rows={rows.map(({ label, value }) => [displayText(label), displayValue(value)])} />;
};

export const drawMetricGroup: Draw = ({ component, props }) => {
  const metrics = recordsOf(props.metrics).slice(0, maxItems(component, 3));
  return (
    metrics.length > 0 && (
      <div className={styles.metrics}>
        {metrics.map(({ value, label, delta }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a metric is known by its place
          <div key={index}>
            <span className={styles.metricValue}>{displayText(value) || '—'}</span>
            <span className={styles.muted}>{displayText(label)}</span>
            {displayText(delta) && <span className={styles.muted}>{displayText(delta)}</span>}
          </div>
        ))}
      </div>
    )
  );
};

export const drawProgressBar: Draw = ({ props, componentAction }) => {
  const percent = normalizeProgressPercent(props.percent);
  return (
    <SlotProgressBar
      value={percent / 100}
      label={displayText(props.label) || `${Math.round(percent)}%`}
      caption={displayText(props.caption)}
      paused={props.paused === true}
      onToggle={componentAction}
    />
  );
};

export const drawStepProgress: Draw = ({ component, props }) => {
  const steps = itemTexts(props.steps).slice(0, maxItems(component, 5));
  const current = asNumber(props.current, 0);
  const stateOf = (index: number) => (index < current ? 'done' : index === current ? 'current' : 'todo');
  return steps.length > 0 && <SlotStepProgress steps={steps.map((label, index) => ({ label, state: stateOf(index) }))} />;
};

export const drawCode: Draw = ({ props }) => {
  const code = displayText(props.code);
  return (
    code && (
      <figure className={styles.code}>
        <figcaption>{displayText(props.language) || 'Plain Text'}</figcaption>
        <pre>{code}</pre>
      </figure>
    )
  );
};

function calendarRange(props: JsonRecord): string {
  const allDay = (props.allDay ?? props.all_day) === true;
  const ends = [props.start ?? props.startAt ?? props.start_at, props.end ?? props.endAt ?? props.end_at];
  return [...new Set(ends.flatMap((end) => calendarDate(end, allDay) || []))].join(' – ');
}

export const drawCalendar: Draw = ({ component, props }) => {
  const title = displayText(props.title) || component.fallbackText;
  const [range, location, [first, ...others]] = [calendarRange(props), displayText(props.location), itemTexts(props.attendees)];
  return (
    title && (
      <div className={styles.entry}>
        <Calendar size={18} strokeWidth={1.8} aria-hidden />
        <div>
          <span className={styles.title}>{title}</span>
          {range && <span className={styles.muted}>{range}</span>}
          {location && <span className={styles.muted}>{`⌖ ${location}`}</span>}
          {first && <span className={styles.muted}>{`◉ ${first}${others.length > 0 ? ` +${others.length}` : ''}`}</span>}
        </div>
      </div>
    )
  );
};

export const drawUnavailable: Draw = ({ component, props, ctx }) => (
  <p className={styles.notice}>
    <CircleAlert size={16} strokeWidth={1.8} aria-hidden />
    {displayText(props.message) || component.fallbackText || translate(ctx, 'chat.card.generic.unavailable')}
  </p>
);

export const drawMessage: Draw = ({ component, props, ctx }) => {
  const messages = recordsOf(props.items)
    .slice(0, maxItems(component, 3))
    .map((item) => ({
      author: firstGiven(item, ['author', 'sender']) || translate(ctx, 'chat.card.message.sender'),
      time: firstGiven(item, ['time', 'timestamp']),
      text: displayText(item.text),
      side: item.self === true ? ('out' as const) : ('in' as const),
    }));
  return messages.length > 0 && <SlotMessageThread source={orNothing(displayText(props.source))} messages={messages} />;
};

const ADDED = new Set(['insert', 'add']);
const REMOVED = new Set(['delete', 'remove']);

export const drawDiffHighlight: Draw = ({ props }) => {
  const groups = recordsOf(props.groups)
    .map(({ label, changes }) => ({
      label: orNothing(displayText(label)),
      changes: recordsOf(changes)
        .map((change) => ({
          removed: orNothing(displayText(change.removed)),
          added: orNothing(displayText(change.added)),
          inline: change.inline === true,
        }))
        .filter(({ removed, added }) => removed || added),
    }))
    .filter(({ changes }) => changes.length > 0);
  if (groups.length > 0) return <SlotDiffHighlight groups={groups} />;

  const segments = recordsOf(props.segments).flatMap((segment) => {
    const operation = firstGiven(segment, ['op', 'kind']);
    const text = displayText(segment.text);
    if (!text) return [];
    return ADDED.has(operation) ? { added: text } : REMOVED.has(operation) ? { removed: text } : { unchanged: text };
  });
  const label = orNothing(firstGiven(props, ['label', 'title']));
  return segments.length > 0 && <SlotDiffHighlight groups={[{ label, compact: true, changes: segments }]} />;
};
