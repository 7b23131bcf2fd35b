import type { ReactNode } from 'react';
import { cleanText, firstText, type JsonRecord } from '../../common/loose-values.ts';
import { ActionRow, type ActionRowProps, MAX_CARD_ACTIONS } from '../content/cards/action-row.tsx';
import { resolveAction } from '../content/cards/card-action.ts';
import { type CardContext, type CardFormValues, type CardRendererProps, translate } from '../content/cards/card-context.ts';
import { cardWidth } from '../content/cards/card-width.ts';
import { CardInner } from '../content/cards/frame/card-frame.tsx';
import { CardContextLine, CardHeadline } from '../content/cards/frame/context-line.tsx';
import { getDynamicTaskCardId } from '../content/cards/model/card-references.ts';
import { SlotRuns, SlotStack } from '../content/cards/slots/slot-stack.tsx';
import { timestampLabel } from '../content/cards/typed/typed-card.tsx';
import { Button } from '../ui/controls/button.tsx';
import { Card } from '../ui/surfaces/card.tsx';
import { PageTitle } from '../ui/workspace/page-title.tsx';
import styles from './task-card.module.css';
import { parseTaskTopic, primaryCardAction, type TaskCardState, taskCardSlots, useTaskCardState } from './task-card-state.tsx';
import { cardStatusOfTask } from './task-status.ts';

const headlineOf = (props: JsonRecord, ctx: CardContext) => cleanText(props.headline) || translate(ctx, 'chat.card.task.untitled');

/** What the buttons need to know of the form that goes along with them. */
const formOf = ({ form, formFields, formValues, formExpired, requiredFormMissing }: TaskCardState) =>
  ({
    disabled: formExpired,
    form: formFields.length > 0 ? formValues : undefined,
    expiresAt: form?.expiresAt,
    requiredFormMissing,
  }) satisfies Partial<ActionRowProps>;

/** The header of the card in a chat. */
export function TaskCardShell({ props, ctx }: Pick<CardRendererProps, 'props' | 'ctx'>) {
  const { onNavigate } = ctx;
  const topic = parseTaskTopic(props.topic);
  const openTopic = topic?.id && onNavigate ? () => onNavigate({ kind: 'topic', id: topic.id }) : undefined;
  return (
    <header className={styles.header}>
      <CardContextLine
        status={cardStatusOfTask(props.status)}
        topic={topic?.label}
        onTopicClick={openTopic}
        time={timestampLabel(ctx, props.timestamp)}
      />
      <CardHeadline>{headlineOf(props, ctx)}</CardHeadline>
    </header>
  );
}

/** A task in a chat: how it stands, what it needs, and what can be done about it. */
export function TaskCardRenderer({ card, props, ctx, busy = false, appearance }: CardRendererProps) {
  const state = useTaskCardState(card, props, ctx);
  const { onNavigate } = ctx;
  const id = firstText(props, ['id_str', 'taskId', 'task_id']) || getDynamicTaskCardId(card.payload);
  const open = id && onNavigate ? { onOpen: () => onNavigate({ kind: 'task', id }), openLabel: headlineOf(props, ctx) } : {};
  const hasActions = state.actions.slice(0, MAX_CARD_ACTIONS).some((raw) => resolveAction(raw));
  return (
    <Card as="article" {...appearance} {...open} data-task-card-width={cardWidth(card)}>
      <CardInner layout="task">
        <TaskCardShell props={props} ctx={ctx} />
        <SlotStack slots={taskCardSlots(card, ctx, busy, state)} />
        {hasActions && (
          <ActionRow card={card} ctx={ctx} actions={state.actions} defaultVariant="secondary" busy={busy} {...formOf(state)} />
        )}
      </CardInner>
    </Card>
  );
}

export interface TaskCardDetailProps extends Omit<CardRendererProps, 'appearance'> {
  /** A button of the page, before those of the card. */
  leadingAction?: { readonly label: string; readonly pending?: boolean; onSelect(): void };
  /** Which of the card's buttons are shown. */
  actionMode?: 'all' | 'primary' | 'none';
  /** Buttons of the page that take along what the user has answered on the card. */
  headerActions?: (answers: { readonly form: CardFormValues | undefined; readonly isIncomplete: boolean }) => ReactNode;
  actionsPlacement?: 'header' | 'after-content';
  /** Stands above the content. */
  bodyHeading?: ReactNode;
}

const NO_ACTIONS: readonly unknown[] = [];

/** The same on the page of the task, which brings the surface. */
export function TaskCardDetailRenderer({
  card,
  props,
  ctx,
  busy = false,
  leadingAction,
  actionMode = 'all',
  headerActions,
  actionsPlacement = 'header',
  bodyHeading,
}: TaskCardDetailProps) {
  const state = useTaskCardState(card, props, ctx);
  const formProps = formOf(state);
  const actions = { all: state.actions, primary: primaryCardAction(state.actions), none: NO_ACTIONS }[actionMode];
  const leading = leadingAction && (
    <Button variant="ghost" pending={leadingAction.pending ?? false} onClick={leadingAction.onSelect}>
      {leadingAction.label}
    </Button>
  );
  const row = (
    <ActionRow
      card={card}
      ctx={ctx}
      actions={actions}
      defaultVariant={actionMode === 'primary' ? 'primary' : 'secondary'}
      busy={busy}
      dialogButtons
      className={styles.buttons}
      leading={leading}
      {...formProps}
    />
  );
  const isBelow = actionsPlacement === 'after-content';
  const isInForm = isBelow && state.formFields.length > 0;
  const slots = taskCardSlots(card, { ...ctx, emailAlwaysExpanded: true }, busy, state, isInForm ? row : undefined);
  const hasBody = slots.length > 0 || (isBelow && (leadingAction !== undefined || actions.some((raw) => resolveAction(raw))));
  return (
    <div className={styles.detail}>
      <header className={styles.header}>
        <CardContextLine status={cardStatusOfTask(props.status)} time={timestampLabel(ctx, props.timestamp)} />
        <div className={styles.heading}>
          <CardHeadline subline={cleanText(props.subline)} className={styles.title}>
            <h1>
              <PageTitle>{headlineOf(props, ctx)}</PageTitle>
            </h1>
          </CardHeadline>
        </div>
        {headerActions?.({ form: formProps.form, isIncomplete: formProps.disabled || formProps.requiredFormMissing })}
        {!isBelow && row}
      </header>
      {hasBody && (
        <div className={styles.slots}>
          {bodyHeading}
          <SlotRuns slots={slots} />
          {isBelow && !isInForm && row}
        </div>
      )}
    </div>
  );
}
