import Link from 'lucide-react/icons/link';
import Upload from 'lucide-react/icons/upload';
import { type ChangeEvent, type MouseEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SerialQueue } from '../../../common/concurrency/serial-queue.ts';
import { runsDuringListening } from '../../chat/feed/routine-anchors.ts';
import { askForApiKey } from '../../connectors/connect-action.ts';
import { connectorSdk } from '../../connectors/connectors.ts';
import { useConnectorControls } from '../../connectors/use-connector-controls.ts';
import { connectorBrandIcon } from '../../ui/brands/connector-icons.tsx';
import { useContextMenu } from '../../ui/menus/context-menu.tsx';
import { notify } from '../../ui/notices/notify.ts';
import { takePickedFiles } from '../../ui/picked-files.ts';
import type { SidekickEntry } from '../models.ts';
import { RoutineChatOpeningPage } from '../routine-chat-opening-page.tsx';
import type { RoutineDetailPage } from '../routine-detail-v2.ts';
import { type RoutineSettingsChange, saveRoutineGoal, saveRoutineSettings } from '../routine-writes.ts';
import { connectorName } from './connector-name.ts';
import { RoutineConnectorsGroup, RoutineInfoGroup, RoutineReferencesGroup, RoutineSettingsRows } from './info-groups.tsx';
import { RoutineInfoPanel } from './info-panel.tsx';
import { useInstructionsDraft } from './instructions-drafts.ts';
import { RoutineInstructionsGroup } from './instructions-group.tsx';
import type { RoutineDetails } from './use-routine-details.ts';

export interface RoutineChatDetailsProps {
  details: RoutineDetails;
  /** The routine as lists show it, which know its glyph and its next run. */
  record: SidekickEntry | undefined;
  /** What the chat says about changing the instructions. */
  canEdit?: boolean | undefined;
  onClose: () => void;
  onShare: (sidekick: SidekickEntry) => void;
  onOpenReference: (ref: string) => void;
  onUploadReferences: (files: readonly File[]) => void;
  onAddLink?: () => void;
}

/** What a routine is told to do and how it is set, beside its chat. */
export function RoutineChatDetails({ details, ...panel }: RoutineChatDetailsProps) {
  const { data, state, retry } = details;
  if (!data) return <RoutineChatOpeningPage failed={state === 'failed'} onRetry={retry} />;
  return <DetailsPanel key={data.sidekick.id} {...panel} details={details} data={data} />;
}

function DetailsPanel({
  data,
  details,
  record,
  canEdit,
  onClose,
  onShare,
  onOpenReference,
  onUploadReferences,
  onAddLink,
}: RoutineChatDetailsProps & { data: RoutineDetailPage }) {
  const { t } = useTranslation();
  const { goalFull, goalEditable, capabilities, settings } = data;
  const sidekick = { ...data.sidekick, ...(record && { icon: record.icon, nextRunAt: record.nextRunAt }) };
  const { id, isBuiltin, triggerText } = sidekick;
  const isTodo = capabilities?.builtin === 'todo';
  const isEditable = !isTodo && (canEdit ?? capabilities?.canEdit ?? goalEditable);
  const draft = useInstructionsDraft(id);
  const saveGoal = useGoalSaving(id, details);
  const changeSettings = useSettingsChanges(id, details);
  const adding = useReferenceAdding({ onClose, onUploadReferences, onAddLink });
  return (
    <RoutineInfoPanel sidekick={sidekick} controls={{ onClose, onShare }}>
      {goalFull && (
        <RoutineInstructionsGroup
          title={t('sidekick.detail.instructions')}
          text={goalFull}
          draft={draft}
          onSave={isEditable ? saveGoal : undefined}
        />
      )}
      {!isTodo && (
        <RoutineReferencesGroup
          title={t('sidekick.detail.references')}
          references={data.references.filter(({ type, title }) => type !== 'connector' && title !== '')}
          onOpen={onOpenReference}
          {...(!isBuiltin && { onAdd: adding.open })}
        />
      )}
      {!isTodo && <Connectors connectors={data.connectors} onConnected={details.retry} />}
      <RoutineInfoGroup title={t('sidekick.info.settings')} plain>
        <RoutineSettingsRows
          notifications={settings.notifications === 'off' ? 'off' : 'important_updates'}
          onNotifications={(notifications) => changeSettings({ notifications })}
          timeline={runsDuringListening(triggerText)}
          showOnTimeline={settings.showOnListeningTimeline}
          onShowOnTimeline={(showOnListeningTimeline) => changeSettings({ showOnListeningTimeline })}
        />
      </RoutineInfoGroup>
      {adding.node}
    </RoutineInfoPanel>
  );
}

function useGoalSaving(id: string, { applyGoal }: RoutineDetails) {
  const { t } = useTranslation();
  return async (goal: string): Promise<boolean> => {
    const save = await saveRoutineGoal(id, goal).catch(() => ({ ok: false, reason: 'unavailable' }) as const);
    if (!save.ok) {
      notify.error(t(save.reason === 'invalid' ? 'sidekick.info.instructionsInvalid' : 'sidekick.info.instructionsSaveFailed'));
      return false;
    }
    applyGoal(save.goalFull);
    if (save.changed) notify.success(t('sidekick.info.instructionsSaved'));
    return true;
  };
}

/** One change waits for the other, so that the last one counts. */
function useSettingsChanges(id: string, { retry: readAgain }: RoutineDetails) {
  const { t } = useTranslation();
  const [writes] = useState(() => new SerialQueue());
  return (change: RoutineSettingsChange) =>
    void writes.run(() => saveRoutineSettings(id, change)).then(readAgain, () => notify.error(t('sidekick.toast.settingsFailed')));
}

/** References come with a message of the chat, which the panel covers in a narrow window. */
function useReferenceAdding({
  onClose,
  onUploadReferences,
  onAddLink,
}: Pick<RoutineChatDetailsProps, 'onClose' | 'onUploadReferences' | 'onAddLink'>) {
  const { t } = useTranslation();
  const menu = useContextMenu();
  const input = useRef<HTMLInputElement>(null);
  const uncoverChat = () => input.current?.closest('[data-side-panel-mode="overlay"]') && onClose();
  const take = ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    const files = takePickedFiles(currentTarget);
    if (files.length === 0) return;
    uncoverChat();
    onUploadReferences(files);
  };
  const addLink = (onAddLink: () => void) => {
    uncoverChat();
    onAddLink();
  };
  return {
    open: (event: MouseEvent<HTMLButtonElement>) =>
      menu.open(event, [
        { label: t('sidekick.detail.upload'), icon: Upload, onClick: () => input.current?.click() },
        ...(onAddLink ? [{ label: t('sidekick.detail.addLink'), icon: Link, onClick: () => addLink(onAddLink) }] : []),
      ]),
    node: (
      <>
        {menu.node}
        <input ref={input} type="file" multiple hidden onChange={take} />
      </>
    ),
  };
}

function Connectors({ connectors, onConnected }: Pick<RoutineDetailPage, 'connectors'> & { onConnected: () => void }) {
  const { t } = useTranslation();
  const { onStartAuthorization, onConnectApiKey } = useConnectorControls(true, {
    connectorsQuery: {
      mutate() {
        onConnected();
        return connectorSdk.refresh();
      },
    },
  });
  const connect = async (name: string) => {
    const app = { name, display_name: connectorName(name), auth_type: '', bundle: false };
    if ((await onStartAuthorization?.(app)) !== 'api-key-required') return;
    const apiKey = await askForApiKey(app.display_name);
    if (apiKey !== null) await onConnectApiKey?.(app, apiKey);
  };
  const named = connectors.filter(({ connector }) => connector !== '');
  if (named.length === 0) return null;
  return (
    <RoutineConnectorsGroup
      title={t('sidekick.detail.connectors')}
      connectors={named.map(({ connector, auth }) => ({
        key: connector,
        name: connectorName(connector),
        icon: connectorBrandIcon(connector),
        connected: auth === '' || auth === 'connected',
      }))}
      onConnect={(name) => void connect(name)}
    />
  );
}
