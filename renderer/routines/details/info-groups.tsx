import FileText from 'lucide-react/icons/file-text';
import Plus from 'lucide-react/icons/plus';
import type { ComponentType, MouseEvent, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { RoutineNotifications } from '../../../common/routine-records.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Switch } from '../../ui/controls/switch.tsx';
import { DropdownMenu } from '../../ui/menus/dropdown-menu.tsx';
import styles from './info-groups.module.css';

/** What the panel of a routine is made of. */

export interface RoutineGroupAction {
  readonly key: string;
  readonly label: string;
  readonly onClick: () => void;
  readonly primary?: boolean;
  /** Takes the place of the label, which then is its name. */
  readonly icon?: ReactNode;
  readonly disabled?: boolean;
}

export interface RoutineInfoGroupProps {
  title: string;
  /** Stand at the end of the title's line. */
  actions?: readonly RoutineGroupAction[];
  /** Stands there while there are no actions. */
  status?: ReactNode;
  /** The first of these that is set decides how the content is laid out; without any it is a card. */
  chips?: boolean;
  plain?: boolean;
  outlined?: boolean;
  empty?: boolean;
  changed?: boolean;
  children?: ReactNode;
}

export function RoutineInfoGroup({ title, actions = [], status, chips, plain, outlined, empty, changed, children }: RoutineInfoGroupProps) {
  const layout = chips ? styles.chips : plain ? styles.plain : styles.card;
  return (
    <section className={styles.group} data-routine-info-group>
      <header>
        <h3>{title}</h3>
        {actions.length > 0 ? (
          actions.map(({ key, label, onClick, primary, icon, disabled }) => (
            <button
              key={key}
              type="button"
              className={styles.action}
              data-routine-info-action={key}
              data-primary={primary || undefined}
              data-icon={icon ? true : undefined}
              disabled={disabled}
              {...(icon ? { 'aria-label': label, title: label } : {})}
              onClick={onClick}
            >
              {icon ?? label}
            </button>
          ))
        ) : (
          <span className={styles.status}>{status}</span>
        )}
      </header>
      <div
        className={layout}
        data-outlined={(outlined && !chips && !plain) || undefined}
        data-empty={empty || undefined}
        data-changed={changed || undefined}
      >
        {children}
      </div>
    </section>
  );
}

export interface RoutineInfoFactProps {
  label: string;
  action?: { readonly label: string; readonly icon: ReactNode; readonly onClick: (event: MouseEvent<HTMLButtonElement>) => void };
  children?: ReactNode;
}

/** One line of a card: what it is about, and what is so. */
export function RoutineInfoFact({ label, action, children }: RoutineInfoFactProps) {
  return (
    <dl className={styles.fact}>
      <dt>{label}</dt>
      <dd>{children}</dd>
      {action && (
        <button
          type="button"
          className={styles.action}
          data-icon
          data-routine-fact-action
          aria-label={action.label}
          data-tooltip={action.label}
          onClick={action.onClick}
        >
          {action.icon}
        </button>
      )}
    </dl>
  );
}

export interface RoutineReference {
  /** Tells its opener which one it is. */
  readonly ref: string;
  readonly title: string;
}

export interface RoutineReferencesGroupProps {
  title: string;
  references: readonly RoutineReference[];
  onOpen: (ref: string) => void;
  onAdd?: (event: MouseEvent<HTMLButtonElement>) => void;
  /** One line of a card in place of a group of chips. */
  fact?: boolean;
}

export function RoutineReferencesGroup({ title, references, onOpen, onAdd, fact = false }: RoutineReferencesGroupProps) {
  const { t } = useTranslation();
  const addLabel = t('sidekick.detail.addReference');
  const plus = <Plus {...iconStroke(16)} aria-hidden />;
  const isEmpty = references.length === 0;
  if (fact) {
    return (
      <RoutineInfoFact label={title} {...(onAdd && { action: { label: addLabel, icon: plus, onClick: onAdd } })}>
        {isEmpty && t('sidekick.info.referencesEmpty')}
        {references.map(({ ref, title }) => (
          <button key={ref} type="button" className={styles.link} data-tooltip={title} onClick={() => onOpen(ref)}>
            {title}
          </button>
        ))}
      </RoutineInfoFact>
    );
  }
  return (
    <RoutineInfoGroup title={title} chips>
      {references.map(({ ref, title }) => (
        <button key={ref} type="button" className={styles.chip} data-tooltip={title} data-routine-reference onClick={() => onOpen(ref)}>
          <FileText {...iconStroke(16)} aria-hidden />
          <span>{title}</span>
        </button>
      ))}
      {onAdd && !isEmpty && (
        <button
          type="button"
          className={styles.chip}
          aria-label={addLabel}
          data-tooltip={addLabel}
          data-icon-only
          data-routine-add-reference
          onClick={onAdd}
        >
          {plus}
        </button>
      )}
      {onAdd && isEmpty && (
        <button type="button" className={styles.chip} data-invite data-routine-add-reference onClick={onAdd}>
          {plus}
          <span>{addLabel}</span>
        </button>
      )}
      {!onAdd && isEmpty && <span className={styles.none}>{t('sidekick.info.referencesEmpty')}</span>}
    </RoutineInfoGroup>
  );
}

export interface RoutineConnector {
  readonly key: string;
  readonly name: string;
  /** Fills the place where it stands. */
  readonly icon?: ComponentType | undefined;
  readonly logoUrl?: string;
  /** False where the user has to sign in first. */
  readonly connected: boolean;
}

export interface RoutineConnectorsGroupProps {
  title: string;
  connectors: readonly RoutineConnector[];
  onConnect: (key: string) => void;
  fact?: boolean;
}

export function RoutineConnectorsGroup({ title, connectors, onConnect, fact = false }: RoutineConnectorsGroupProps) {
  const { t } = useTranslation();
  const connect = t('settings.connectors.connect');
  const state = (connected: boolean) => (connected ? 'connected' : 'needs-auth');
  if (fact) {
    return (
      <RoutineInfoFact label={title}>
        {/* The drawn glyphs are for chips. */}
        {connectors.map(({ icon: _, ...connector }) => (
          <span key={connector.key} className={styles.connector} data-routine-connector={state(connector.connected)}>
            <ConnectorMark {...connector} />
            {connector.name}
            {!connector.connected && (
              <button type="button" className={styles.link} onClick={() => onConnect(connector.key)}>
                {connect}
              </button>
            )}
          </span>
        ))}
      </RoutineInfoFact>
    );
  }
  return (
    <RoutineInfoGroup title={title} chips>
      {connectors.map((connector) =>
        connector.connected ? (
          <span key={connector.key} className={styles.chip} data-static data-routine-connector={state(true)}>
            <ConnectorMark {...connector} />
            <span>{connector.name}</span>
          </span>
        ) : (
          <button
            key={connector.key}
            type="button"
            className={styles.chip}
            data-routine-connector={state(false)}
            onClick={() => onConnect(connector.key)}
          >
            <ConnectorMark {...connector} />
            <span>{connector.name}</span>
            <b>{connect}</b>
          </button>
        ),
      )}
    </RoutineInfoGroup>
  );
}

function ConnectorMark({ icon: Icon, logoUrl, name }: Pick<RoutineConnector, 'icon' | 'logoUrl' | 'name'>) {
  return (
    <span className={styles.mark} data-initial={(!Icon && !logoUrl) || undefined} aria-hidden>
      {Icon ? <Icon /> : logoUrl ? <img src={logoUrl} alt="" /> : [...name].slice(0, 1).join('').toUpperCase()}
    </span>
  );
}

export interface RoutineSettingsRowsProps {
  notifications: RoutineNotifications;
  onNotifications: (choice: RoutineNotifications) => void;
  showOnTimeline: boolean;
  onShowOnTimeline: (shows: boolean) => void;
  /** Only what runs during a listening can stand on its timeline. */
  timeline?: boolean;
}

export function RoutineSettingsRows({
  notifications,
  onNotifications,
  showOnTimeline,
  onShowOnTimeline,
  timeline = true,
}: RoutineSettingsRowsProps) {
  const { t } = useTranslation();
  const notificationsLabel = t('sidekick.detail.notifications');
  const timelineLabel = t('sidekick.detail.showOutputsOnTimeline');
  return (
    <>
      <div className={styles.setting}>
        <span>{notificationsLabel}</span>
        <DropdownMenu
          label={notificationsLabel}
          align="end"
          value={notifications}
          options={[
            { key: 'important_updates', label: t('sidekick.detail.notificationsImportant') },
            { key: 'off', label: t('sidekick.detail.notificationsOff') },
          ]}
          onValueChange={onNotifications}
        />
      </div>
      {timeline && (
        <div className={styles.setting}>
          <span>{timelineLabel}</span>
          <Switch label={timelineLabel} checked={showOnTimeline} onChange={onShowOnTimeline} />
        </div>
      )}
    </>
  );
}
