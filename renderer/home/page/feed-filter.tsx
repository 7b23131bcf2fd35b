import ChevronDown from 'lucide-react/icons/chevron-down';
import ListFilter from 'lucide-react/icons/list-filter';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { DropdownMenu } from '../../ui/menus/dropdown-menu.tsx';
import type { HomeFeedFilter } from '../records.ts';
import { FeedAvatar } from './feed-avatar.tsx';
import styles from './feed-page.module.css';

export interface FeedFilterProps {
  filter: HomeFeedFilter;
  onSelect: (optionId: string) => void;
}

/** Shows everything, or what a single routine has found. */
export function FeedFilter({ filter: { selectedId, options, routinesTitle }, onSelect }: FeedFilterProps) {
  const { t } = useTranslation();
  const [all] = options;
  const selected = options.find(({ id }) => id === selectedId) ?? all;
  const pictureOf = ({ icon, imageUrl }: HomeFeedFilter['options'][number], size: number) => (
    <FeedAvatar avatar={{ kind: 'routine', unreadCount: null, icon, imageUrl }} size={size} />
  );
  return (
    <DropdownMenu
      label={t('forYou.feed.filter')}
      appearance="sort"
      value={selectedId}
      onValueChange={onSelect}
      options={options.map((option, index) => ({
        key: option.id,
        label: option.title,
        picture: option !== all && pictureOf(option, 16),
        heading: index === 1 ? routinesTitle : undefined,
      }))}
      trigger={
        <button type="button" className={styles.filter} aria-label={t('forYou.feed.filter')}>
          <ListFilter {...iconStroke(16)} aria-hidden />
          {selected && selected !== all && pictureOf(selected, 14)}
          <span>{selected?.title}</span>
          <ChevronDown {...iconStroke(14)} aria-hidden />
        </button>
      }
    />
  );
}
