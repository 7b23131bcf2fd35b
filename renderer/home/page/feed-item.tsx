import ChevronRight from 'lucide-react/icons/chevron-right';
import Ellipsis from 'lucide-react/icons/ellipsis';
import MessageCircle from 'lucide-react/icons/message-circle';
import Share from 'lucide-react/icons/share';
import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import { classNames } from '../../ui/class-names.ts';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { ResourceImage } from '../../ui/images/resource-image.tsx';
import { type ActionItem, ActionMenu } from '../../ui/menus/action-menu.tsx';
import type { HomeCardAttachment, HomeCardHeader, HomeFeedCard, HomeItemMenu, HomeStatusTag, OnHomeAction } from '../records.ts';
import { FeedAvatar } from './feed-avatar.tsx';
import { FeedContent } from './feed-content.tsx';
import styles from './feed-item.module.css';
import { nameColon } from './name-colon.ts';

interface FeedItemProps {
  item: HomeFeedCard;
  menu: HomeItemMenu;
  onAction: OnHomeAction;
}

/** One thing that is new for the user, and what they can do with it. */
export function FeedItem({ item, menu, onAction }: FeedItemProps) {
  const { id: itemId, opens = true, avatar, header, content, attachment } = item;
  const leadsElsewhere = avatar.kind === 'routine' || (avatar.kind === 'calendar' && header.tag?.isInteractive);
  return (
    <article className={styles.item} data-kind={item.kind} data-compact={isCompact(item) || undefined}>
      {opens ? (
        <button
          type="button"
          className={styles.avatar}
          aria-label={header.caption}
          // Keys reach the title, which mostly does the same.
          tabIndex={leadsElsewhere ? undefined : -1}
          onClick={() => onAction({ type: leadsElsewhere ? 'openAvatar' : 'openItem', itemId })}
        >
          <FeedAvatar avatar={avatar} />
        </button>
      ) : (
        <FeedAvatar avatar={avatar} />
      )}
      <div className={styles.column}>
        <ItemHeader itemId={itemId} header={header} opens={opens} onAction={onAction} />
        {content && <FeedContent itemId={itemId} content={content} retryTitle={retryTitle(item)} onAction={onAction} />}
        <ItemActions item={item} menu={menu} onAction={onAction} />
        {attachment && <ItemAttachment itemId={itemId} attachment={attachment} onAction={onAction} />}
      </div>
    </article>
  );
}

const retryTitle = ({ actions }: HomeFeedCard): string | undefined => actions.buttons.find(({ kind }) => kind === 'retry')?.title;

/** With its menu and a single button at most, a row needs no line of its own for them. */
function isCompact({ content, actions: { buttons, chatLabel, shareLabel } }: HomeFeedCard): boolean {
  return !content && !chatLabel && !shareLabel && buttons.length <= 1 && buttons[0]?.kind !== 'retry';
}

// The header

interface ItemHeaderProps {
  itemId: string;
  header: HomeCardHeader;
  opens: boolean;
  onAction: OnHomeAction;
}

export function ItemHeader({ itemId, header: { caption, title, tag, meta, body, cover }, opens, onAction }: ItemHeaderProps) {
  const open = () => onAction({ type: 'openItem', itemId });
  return (
    <header className={styles.header}>
      <div className={styles.texts}>
        <p className={styles.caption}>{caption}</p>
        <div className={styles.titleRow}>
          <h2 className={styles.title}>
            {opens ? (
              <button type="button" onClick={open}>
                {title}
              </button>
            ) : (
              title
            )}
          </h2>
          {tag && <FeedStatusTag tag={tag} onPress={() => onAction({ type: 'tapStatusTag', itemId })} />}
        </div>
        {meta && (
          <p className={styles.meta}>
            {meta.split(/(?= · )/).map((part, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place
              <span key={place}>{part}</span>
            ))}
          </p>
        )}
        {body && <p className={styles.body}>{body}</p>}
      </div>
      {cover && (
        <button type="button" className={styles.cover} aria-label={title} tabIndex={-1} data-feed-thumbnail onClick={open}>
          {cover.imageUrl && <ResourceImage url={cover.imageUrl} alt="" />}
        </button>
      )}
    </header>
  );
}

/** Keeps its width while its text stays the same, so that the title beside it doesn't break anew. */
export function FeedStatusTag({ tag: { title, tone, isInteractive }, onPress }: { tag: HomeStatusTag; onPress: () => void }) {
  const ref = useRef<HTMLButtonElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has another width
  useLayoutEffect(() => {
    const tag = ref.current;
    if (!tag) return;
    tag.style.width = '';
    const width = Math.ceil(tag.getBoundingClientRect().width);
    if (width > 0) tag.style.width = `${width}px`;
  }, [title]);
  return (
    <button ref={ref} type="button" className={styles.tag} data-tone={tone} disabled={!isInteractive} onClick={onPress}>
      {title}
    </button>
  );
}

// Below the content

function ItemActions({ item, menu, onAction }: FeedItemProps) {
  const { id: itemId, actions, content, isRemovable, canMarkAllRead } = item;
  // What failed has its button beside the message.
  const buttons = actions.buttons.filter(({ kind }) => kind !== 'retry' || content?.kind !== 'failure');
  const commands: ActionItem[] = [];
  if (canMarkAllRead)
    commands.push({ key: 'markAllRead', label: menu.markAllRead, onSelect: () => onAction({ type: 'markAllRead', itemId }) });
  if (isRemovable) commands.push({ key: 'remove', label: menu.remove, onSelect: () => onAction({ type: 'remove', itemId }) });
  const openChat = ({ currentTarget }: MouseEvent) => {
    const { left, top } = currentTarget.getBoundingClientRect();
    onAction({ type: 'chat', itemId, anchor: { left, top } });
  };
  return (
    <div className={styles.actions}>
      {buttons.map(({ kind, title }) => (
        <Button key={kind} size="sm" shape="pill" onClick={() => onAction({ type: kind, itemId })}>
          {title}
        </Button>
      ))}
      {actions.chatLabel && (
        <button type="button" className={styles.action} onClick={openChat}>
          <MessageCircle {...iconStroke(14)} aria-hidden />
          {actions.chatLabel}
        </button>
      )}
      {actions.shareLabel && (
        <button type="button" className={styles.action} onClick={() => onAction({ type: 'share', itemId })}>
          <Share {...iconStroke(14)} aria-hidden />
          {actions.shareLabel}
        </button>
      )}
      {commands.length > 0 && (
        <ActionMenu
          align="start"
          sideOffset={4}
          items={commands}
          trigger={
            <IconButton label={menu.label} variant="ghost" size="xs" className={classNames(styles.action, styles.menu)}>
              <Ellipsis {...iconStroke(14)} aria-hidden />
            </IconButton>
          }
        />
      )}
    </div>
  );
}

interface ItemAttachmentProps {
  itemId: string;
  attachment: HomeCardAttachment;
  onAction: OnHomeAction;
}

/** What routines have made of a meeting. */
export function ItemAttachment({ itemId, attachment: { routines, moreTitle }, onAction }: ItemAttachmentProps) {
  return (
    <div className={styles.attachment}>
      {routines.map(({ id, title, name, icon, imageUrl }, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: a routine may have written several
          key={`${id}:${index}`}
          type="button"
          onClick={() => onAction({ type: 'openRoutineReference', itemId, routineId: id })}
        >
          <FeedAvatar avatar={{ kind: 'routine', unreadCount: null, icon, imageUrl }} size={16} />
          <span className={styles.output}>
            {name && `${name}${nameColon()}`}
            {title}
          </span>
        </button>
      ))}
      {moreTitle && (
        <button type="button" onClick={() => onAction({ type: 'openMoreRoutineReferences', itemId })}>
          {moreTitle}
          <ChevronRight {...iconStroke(14)} aria-hidden />
        </button>
      )}
    </div>
  );
}
