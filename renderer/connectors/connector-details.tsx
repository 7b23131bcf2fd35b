import ArrowUpRight from 'lucide-react/icons/arrow-up-right';
import { Dialog } from 'radix-ui';
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { safeUrl } from '../settings/display.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { DialogChrome, focusBody } from '../ui/dialogs/dialog-chrome.tsx';
import { SkeletonBlock, SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import { useLatest } from '../use-latest.ts';
import styles from './connector-details.module.css';
import { ConnectorRow, type ConnectorRowProps } from './connector-row.tsx';
import { type ConnectorView, connectorLabel } from './connectors.ts';
import type { ConnectorControls } from './use-connector-controls.ts';

export interface ConnectorDetailDialogProps extends Pick<ConnectorRowProps, 'controls' | 'apiKeyDrafts' | 'locked'> {
  /** The app as the list has it now. Without one, the dialog is closed. */
  connector: ConnectorView | undefined;
  onClose: () => void;
}

/** What Zelu does with an app, and the place where it is disconnected. */
export function ConnectorDetailDialog({ connector, onClose, ...row }: ConnectorDetailDialogProps) {
  return (
    <ConnectorDetails
      connector={connector}
      controls={row.controls}
      onClose={onClose}
      renderHeader={(connector) => <ConnectorRow {...row} connector={connector} size="details" />}
    />
  );
}

export interface ConnectorDetailsProps<App extends DescribedApp> {
  connector: App | undefined;
  controls: Pick<ConnectorControls, 'onLoadDetail' | 'onOpenDetailLink'>;
  onClose: () => void;
  renderHeader: (connector: App) => ReactNode;
}

export type DescribedApp = Pick<ConnectorView, 'name' | 'display_name' | 'description' | 'bundle'> & Partial<ConnectorView>;

export function ConnectorDetails<App extends DescribedApp>({ connector, controls, onClose, renderHeader }: ConnectorDetailsProps<App>) {
  /** Stays in the dialog while that leaves. */
  const [shown, setShown] = useState(connector);
  if (connector && connector !== shown) setShown(connector);
  return (
    <DialogChrome
      open={connector !== undefined}
      onClose={onClose}
      label={shown && connectorLabel(shown)}
      className={styles.panel}
      onOpenAutoFocus={focusBody}
    >
      {shown && (
        <>
          <header className={styles.header}>{renderHeader(shown)}</header>
          <DetailsBody key={`${shown.name}:${shown.bundle}`} connector={shown} controls={controls} />
        </>
      )}
    </DialogChrome>
  );
}

function DetailsBody({ connector, controls }: { connector: DescribedApp } & Pick<ConnectorDetailsProps<DescribedApp>, 'controls'>) {
  const { t } = useTranslation();
  const { detail, state, retry } = useDetail(connector, controls.onLoadDetail);
  // The list knows best how the app stands. What is told of it at length comes with the details.
  const { long_description, description, display_name, name, ...app } = { ...connector, ...detail };
  const features = (app.key_features ?? []).filter(({ title, description }) => title || description);
  const tools = (app.tools ?? []).filter(Boolean);
  const author = app.author?.name;
  const address = safeUrl(app.connector_url);
  const links = (app.links ?? []).filter(({ url }) => safeUrl(url));
  const link = (label: string, url?: string) => <DetailLink label={label} url={url} onOpen={controls.onOpenDetailLink} />;
  return (
    <>
      <Dialog.Description className={long_description ? styles.text : styles.hidden}>
        {long_description || description || display_name || name}
      </Dialog.Description>
      {state === 'loading' && <ConnectorDetailSkeleton />}
      {state === 'failed' && (
        <p role="alert" className={styles.failure}>
          {t('settings.connectors.detailFailed')}{' '}
          <button type="button" onClick={retry}>
            {t('common.retry')}
          </button>
        </p>
      )}
      {(features.length > 0 || app.note) && (
        <section className={styles.section}>
          <h3>{t('settings.connectors.keyFeatures')}</h3>
          {features.map(({ title, description }) => (
            <p key={`${title}:${description}`}>
              {title && <b>{title}</b>}
              {title && description && ': '}
              {description}
            </p>
          ))}
          {app.note && <p>{app.note}</p>}
        </section>
      )}
      {tools.length > 0 && (
        <section className={styles.section}>
          <h3>{t('settings.connectors.tools', { count: tools.length })}</h3>
          <p className={styles.small}>{tools.join('; ')}</p>
        </section>
      )}
      {(author || address || links.length > 0) && (
        <section className={styles.section}>
          <h3>{t('settings.connectors.details')}</h3>
          <dl className={styles.facts}>
            {author && <Fact name={t('settings.connectors.author')}>{link(author, app.author?.url)}</Fact>}
            {address && <Fact name={t('settings.connectors.connectorUrl')}>{link(address, address)}</Fact>}
            {links.length > 0 && (
              <Fact name={t('settings.connectors.moreInfo')}>
                {links.map(({ label, url }) => (
                  <span key={url}>{link(label || url, url)}</span>
                ))}
              </Fact>
            )}
          </dl>
        </section>
      )}
    </>
  );
}

const Fact = ({ name, children }: { name: string; children: ReactNode }) => (
  <>
    <dt>{name}</dt>
    <dd>{children}</dd>
  </>
);

/** What only the app's own page tells, read each time that it opens. */
function useDetail({ name, bundle }: DescribedApp, load: ConnectorControls['onLoadDetail']) {
  const canLoad = load !== undefined;
  const latest = useLatest(load);
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState<'loading' | 'failed' | 'ready'>(canLoad ? 'loading' : 'ready');
  const [detail, setDetail] = useState<Partial<ConnectorView>>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt reads anew
  useEffect(() => {
    if (!canLoad) return;
    let isCurrent = true;
    latest.current?.({ name, bundle }).then(
      ({ status: _, account_email: _account, logo_url, ...detail }) => {
        if (!isCurrent) return;
        setDetail(detail);
        setState('ready');
      },
      () => isCurrent && setState('failed'),
    );
    return () => {
      isCurrent = false;
    };
  }, [name, bundle, canLoad, attempt, latest]);
  const retry = () => {
    setState('loading');
    setAttempt(attempt + 1);
  };
  return { detail, state, retry };
}

/** Leads out of Zelu. An address that is none of the web leaves the words alone. */
function DetailLink({ label, url, onOpen }: { label: string; url: string | undefined; onOpen: ConnectorControls['onOpenDetailLink'] }) {
  const href = safeUrl(url);
  if (!href) return label;
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(event) => {
        if (!onOpen) return;
        event.preventDefault();
        void onOpen(href);
      }}
    >
      {label}
      <ArrowUpRight {...iconStroke(14)} aria-hidden />
    </a>
  );
}

function ConnectorDetailSkeleton() {
  const { t } = useTranslation();
  return (
    <div role="status" aria-busy aria-label={t('common.loading')} className={styles.skeleton}>
      <SkeletonStack gap={12} lines={[100, 94, 68]} />
      {[
        { heading: '24%', lines: [96, 88, 92, 62] },
        { heading: '18%', lines: [72, 90, 54] },
      ].map(({ heading, lines }) => (
        <div key={heading}>
          <SkeletonBlock width={heading} height={20} radius="md" />
          <SkeletonStack gap={12} lines={lines} />
        </div>
      ))}
    </div>
  );
}
