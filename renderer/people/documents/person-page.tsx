import Trash from 'lucide-react/icons/trash-2';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { MemoryDocumentPage } from '../../memory/documents/memory-document-page.tsx';
import { useLatest } from '../../use-latest.ts';
import { useWorkspaceContentTitle } from '../../workspace/content-titles.tsx';
import { AvatarPicker } from '../avatar-picker.tsx';
import { usePersonDelete } from './people-actions.ts';
import { PersonEditHead } from './person-edit-head.tsx';
import { usePersonDocumentViewModel } from './use-person.ts';

const PAGE_AVATAR_SIZE = 72;

/** What Zelu knows about one person. */
export function PersonDocument({ personId }: { personId: string }) {
  const { t } = useTranslation();
  const { currentId, title, avatar, headline, toggleSection, retry, resolveConflict, ...page } = usePersonDocumentViewModel(personId);
  useWorkspaceContentTitle({ routeId: 'memory.people', personId }, title);
  const deletePerson = usePersonDelete();
  const remove = useLatest(() => void deletePerson({ id: currentId, name: title }, personId));
  const menu = useMemo(() => [{ label: t('common.delete'), icon: Trash, danger: true, onClick: () => remove.current() }], [t, remove]);
  const resource = { resourceId: `person-${personId}`, fileName: 'memory.md', editFormat: 'markdown' };
  return (
    <MemoryDocumentPage
      {...page}
      onToggleSection={toggleSection}
      onRetry={retry}
      onResolveConflict={resolveConflict}
      title={title || t('memory.kind.person')}
      resource={resource}
      loadFailed={t('memory.people.detailLoadFailed')}
      editLandsOn="top"
      avatar={avatar && <PersonPageAvatar avatar={avatar} />}
      loadingAvatar
      editHeader={(field) => <PersonEditHead titleField={field} headline={headline} />}
      menu={menu}
    />
  );
}

interface PageAvatar {
  readonly name: string;
  readonly seedKey: string;
  readonly imageUrl: string | null;
  readonly uploading: boolean;
  readonly onPick: (file: File) => void;
}

export function PersonPageAvatar({ avatar: { imageUrl, ...avatar } }: { avatar: PageAvatar }) {
  const { t } = useTranslation();
  return <AvatarPicker {...avatar} imageUrl={imageUrl ?? undefined} size={PAGE_AVATAR_SIZE} label={t('memory.people.avatar.change')} />;
}
