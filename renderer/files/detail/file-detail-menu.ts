import Check from 'lucide-react/icons/check';
import Download from 'lucide-react/icons/download';
import ExternalLink from 'lucide-react/icons/external-link';
import FileDown from 'lucide-react/icons/file-down';
import History from 'lucide-react/icons/history';
import Pencil from 'lucide-react/icons/pencil';
import Trash2 from 'lucide-react/icons/trash-2';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { ContextMenuItem } from '../../ui/menus/context-menu.tsx';
import type { FileActionControls } from '../file-controls.ts';
import type { FileVersion, FileVersionsView, ResourceActions } from '../file-view.ts';

export interface FileDetailMenuOptions {
  readonly editing: boolean;
  /** Something is being done with the file, beside which nothing else begins. */
  readonly busy?: boolean;
  /** Missing for a file that isn't stored. */
  readonly resourceActions?: ResourceActions | undefined;
  readonly resource?: Omit<FileActionControls, 'busy'>;
  readonly onStartEdit?: (resource: ResourceActions) => void;
  readonly markdownPreview: boolean;
  /** Markdown is shown as it is written. */
  readonly showSource: boolean;
  readonly onShowSource: (showSource: boolean) => void;
  readonly versionsView?: FileVersionsView;
  readonly onActivateVersion?: ((versionNo: number) => void) | undefined;
  readonly onDelete?: () => void;
  readonly fileDeleted?: boolean;
}

/** What a file's page offers besides its tools. An editor has none of it. */
export function buildFileDetailMenu(options: FileDetailMenuOptions): ContextMenuItem[] {
  if (options.editing) return [];
  return [resourceItems(options), viewItems(options), versionsItems(options), deleteItems(options)]
    .filter((group) => group.length > 0)
    .flatMap((group, index) => (index > 0 ? [{ divider: true }, ...group] : group));
}

function resourceItems({ busy, resourceActions, resource = {}, onStartEdit, markdownPreview }: FileDetailMenuOptions): ContextMenuItem[] {
  if (!resourceActions) return [];
  const { onOpen, onDownload, onExportPdf } = resource;
  const by = (action: (resource: ResourceActions) => void) => ({ disabled: busy, onClick: () => action(resourceActions) });
  const items: ContextMenuItem[] = [];
  if (onOpen) items.push({ label: i18n.t('memory.files.action.open'), icon: ExternalLink, ...by(onOpen) });
  if (onDownload) items.push({ label: i18n.t('memory.files.action.download'), icon: Download, ...by(onDownload) });
  if (onExportPdf && markdownPreview) items.push({ label: i18n.t('memory.files.action.saveAsPdf'), icon: FileDown, ...by(onExportPdf) });
  if (onStartEdit && resourceActions.canEditText)
    items.push({ label: i18n.t('memory.files.action.edit'), icon: Pencil, ...by(onStartEdit) });
  return items;
}

function viewItems({ markdownPreview, showSource, onShowSource }: FileDetailMenuOptions): ContextMenuItem[] {
  if (!markdownPreview) return [];
  return [
    { label: i18n.t('memory.files.preview.viewRendered'), icon: showSource ? undefined : Check, onClick: () => onShowSource(false) },
    { label: i18n.t('memory.files.preview.viewSource'), icon: showSource ? Check : undefined, onClick: () => onShowSource(true) },
  ];
}

function versionsItems({ busy, versionsView, onActivateVersion }: FileDetailMenuOptions): ContextMenuItem[] {
  if (!versionsView || versionsView.status === 'unavailable') return [];
  const items = versionHistoryItems(versionsView, busy ? undefined : onActivateVersion);
  return [{ label: i18n.t('memory.files.versions.title'), icon: History, items }];
}

const deleteItems = ({ busy, onDelete, fileDeleted = false }: FileDetailMenuOptions): ContextMenuItem[] =>
  onDelete && !fileDeleted
    ? [{ label: i18n.t('memory.files.delete.action'), icon: Trash2, danger: true, disabled: busy, onClick: onDelete }]
    : [];

export function versionLabel(version: FileVersion): string {
  const parts = [
    `v${version.versionNo}`,
    version.changeSummary || i18n.t('memory.files.versions.updated'),
    version.current && i18n.t('memory.files.versions.current'),
  ];
  return parts.filter(Boolean).join(' · ');
}

/** Without `onActivateVersion`, the versions can only be looked at. */
export function versionHistoryItems(
  { status, versions }: FileVersionsView,
  onActivateVersion?: (versionNo: number) => void,
): ContextMenuItem[] {
  if (status === 'loading') return [{ label: i18n.t('common.loading') }];
  if (status === 'error') return [{ label: i18n.t('memory.files.versions.loadFailed') }];
  if (versions.length === 0) return [{ label: i18n.t('memory.files.versions.empty') }];
  return versions.map((version) => ({
    label: versionLabel(version),
    icon: version.current ? Check : undefined,
    onClick: version.current || !onActivateVersion ? undefined : () => onActivateVersion(version.versionNo),
  }));
}
