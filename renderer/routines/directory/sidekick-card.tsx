import Ellipsis from 'lucide-react/icons/ellipsis';
import Pencil from 'lucide-react/icons/pencil';
import Plus from 'lucide-react/icons/plus';
import Share from 'lucide-react/icons/share';
import Trash from 'lucide-react/icons/trash-2';
import Unlink from 'lucide-react/icons/unlink';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../../ui/class-names.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Switch } from '../../ui/controls/switch.tsx';
import { type ActionItem, ActionMenu } from '../../ui/menus/action-menu.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import type { SidekickEntry, SidekickTemplate } from '../models.ts';
import { SidekickIcon } from '../sidekick-icon.tsx';
import type { SidekickCardView, SidekickTemplateCardView } from './directory-views.ts';
import styles from './sidekick-card.module.css';

/** The cards of routines and of what can become one. */

/** What the page lets the user do with a routine. */
export interface SidekickControls {
  /** A new status is being stored. */
  readonly saving: boolean;
  onOpen(sidekick: SidekickEntry): void;
  onEdit(sidekick: SidekickEntry): void;
  onDelete(sidekick: SidekickEntry): void;
  onChangeStatus(sidekick: SidekickEntry, active: boolean): void;
  onShare?(sidekick: SidekickEntry): void;
  /** The routines to which links lead. */
  readonly shared?: ReadonlySet<string>;
  onStopSharing?(sidekick: SidekickEntry): void;
}

export interface SidekickMenuProps {
  sidekick: SidekickEntry;
  controls: SidekickControls;
  placement?: 'card';
}

export function SidekickMenu({ sidekick, controls, placement }: SidekickMenuProps) {
  const { t } = useTranslation();
  const { saving, onEdit, onDelete, onShare, onStopSharing, shared } = controls;
  const isShared = shared?.has(sidekick.id);
  const items: ActionItem[] = [
    { key: 'edit', label: t('sidekick.action.editWithZelu'), icon: Pencil, onSelect: () => onEdit(sidekick) },
    ...(onShare ? [{ key: 'share', label: t('common.share'), icon: Share, onSelect: () => onShare(sidekick) }] : []),
    ...(onStopSharing && isShared
      ? [{ key: 'stop-sharing', label: t('sidekick.share.stop.action'), icon: Unlink, onSelect: () => onStopSharing(sidekick) }]
      : []),
    { key: 'delete', label: t('common.delete'), icon: Trash, tone: 'danger', onSelect: () => onDelete(sidekick) },
  ];
  return (
    <ActionMenu
      sideOffset={placement === 'card' ? 4 : 7}
      items={items}
      trigger={
        <IconButton variant="ghost" size="md" label={t('sidekick.list.moreActions', { name: sidekick.name })} disabled={saving}>
          <Ellipsis {...iconStroke(18)} aria-hidden />
        </IconButton>
      }
    />
  );
}

/** One of the user's routines. */
export function SidekickCard({ card, controls }: { card: SidekickCardView; controls: SidekickControls }) {
  const { t } = useTranslation();
  const { sidekick, triggerLabel, dateLabel } = card;
  const { name, tagline, goal, isBuiltin, status } = sidekick;
  return (
    <Card
      as="article"
      border="none"
      interactive
      background="var(--zelu-surface)"
      className={classNames(styles.card, styles.own)}
      data-routine-card={sidekick.id}
      data-builtin={isBuiltin || undefined}
    >
      <button type="button" className={styles.body} onClick={() => controls.onOpen(sidekick)}>
        <CardText sidekick={sidekick} line={tagline || goal} />
      </button>
      <div className={styles.actions}>
        {!isBuiltin && <SidekickMenu sidekick={sidekick} controls={controls} placement="card" />}
        <Switch
          id={`routine-switch-${sidekick.id}`}
          label={t('sidekick.list.toggle', { name })}
          checked={status === 'active'}
          saving={controls.saving}
          onChange={(active) => controls.onChangeStatus(sidekick, active)}
        />
      </div>
      <Meta>
        {triggerLabel} · {dateLabel}
      </Meta>
    </Card>
  );
}

export interface SidekickTemplateCardProps {
  card: SidekickTemplateCardView;
  onAdd(): void;
  onOpen?(): void;
}

/** A routine that the user could have. */
export function SidekickTemplateCard({ card: { template, triggerLabel }, onAdd, onOpen }: SidekickTemplateCardProps) {
  const { t } = useTranslation();
  const text = <CardText sidekick={template} line={template.tagline || template.goal} />;
  return (
    <Card
      as="article"
      border="dashed"
      elevation="none"
      interactive
      background="light-dark(var(--zelu-surface-60), transparent)"
      hoverBackground="var(--zelu-surface)"
      className={classNames(styles.card, styles.template)}
      data-template-card={template.id}
    >
      {onOpen ? (
        <button type="button" className={styles.body} data-opens onClick={onOpen}>
          {text}
        </button>
      ) : (
        <div className={styles.body}>{text}</div>
      )}
      <div className={styles.actions}>
        <IconButton variant="ghost" size="md" label={t('sidekick.list.createTemplate', { name: template.name })} onClick={onAdd}>
          <Plus {...iconStroke(18)} aria-hidden />
        </IconButton>
      </div>
      <Meta>{triggerLabel}</Meta>
    </Card>
  );
}

function CardText({ sidekick: { name, icon, iconUrl }, line }: { sidekick: SidekickEntry | SidekickTemplate; line: string }) {
  return (
    <>
      <SidekickIcon icon={icon} iconUrl={iconUrl} medium />
      <span className={styles.name} data-tooltip={name}>
        {name}
      </span>
      <span className={styles.line}>{line}</span>
    </>
  );
}

const Meta = ({ children }: { children: ReactNode }) => <p className={styles.meta}>{children}</p>;
