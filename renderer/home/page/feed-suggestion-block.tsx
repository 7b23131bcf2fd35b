import BookOpen from 'lucide-react/icons/book-open';
import Check from 'lucide-react/icons/check';
import Sparkles from 'lucide-react/icons/sparkles';
import { useId } from 'react';
import type { RoutineGlyph } from '../../routines/routine-glyphs.ts';
import { HueGlyph } from '../../routines/sidekick-icon.tsx';
import { Button } from '../../ui/controls/button.tsx';
import type { HomeFeedSuggestion, HomeSuggestionBlock } from '../records.ts';
import { FeedAvatar } from './feed-avatar.tsx';
import styles from './feed-suggestion-block.module.css';

const KINDS: Readonly<Record<HomeFeedSuggestion['kind'], RoutineGlyph>> = {
  routine: { icon: Sparkles, color: 'violet' },
  skill: { icon: BookOpen, color: 'blue' },
  task: { icon: Check, color: 'emerald' },
};

export interface FeedSuggestionBlockProps {
  block: HomeSuggestionBlock;
  onAdopt: (suggestionId: string) => void;
}

/** What else Zelu could do for the user. */
export function FeedSuggestionBlock({ block: { id, title, suggestions }, onAdopt }: FeedSuggestionBlockProps) {
  const heading = useId();
  return (
    <section className={styles.block} aria-labelledby={heading} data-block-id={id} data-kind="suggestions">
      <h2 id={heading}>{title}</h2>
      {suggestions.map((suggestion) => (
        <Suggestion key={suggestion.id} suggestion={suggestion} onAdopt={() => onAdopt(suggestion.id)} />
      ))}
    </section>
  );
}

function Suggestion({ suggestion, onAdopt }: { suggestion: HomeFeedSuggestion; onAdopt: () => void }) {
  const { id, kind, title, reason, caption, captionSourceTitle, imageUrl, actionTitle, isWorking } = suggestion;
  return (
    <div className={styles.suggestion} data-home-item-id={id}>
      {imageUrl ? (
        <FeedAvatar avatar={{ kind: 'routine', unreadCount: null, imageUrl }} size={32} />
      ) : (
        <span className={styles.picture} aria-hidden>
          <HueGlyph {...KINDS[kind]} size={16} />
        </span>
      )}
      <div className={styles.texts}>
        {caption && <p className={styles.caption}>{[caption, captionSourceTitle].filter(Boolean).join(' · ')}</p>}
        <h3>{title}</h3>
        {reason && <p className={styles.reason}>{reason}</p>}
      </div>
      <Button pending={isWorking} tone="neutral" onClick={onAdopt}>
        {actionTitle}
      </Button>
    </div>
  );
}
