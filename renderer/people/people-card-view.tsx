import ChevronDown from 'lucide-react/icons/chevron-down';
import type { CardAppearance } from '../content/cards/card-context.ts';
import { CardActions, CardButton, CardHeader, CardInner } from '../content/cards/frame/card-frame.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Tag } from '../ui/controls/tag.tsx';
import { Card } from '../ui/surfaces/card.tsx';
import { MatchAvatar } from './match-avatar.tsx';
import styles from './people-card.module.css';

/** "expired": the session has ended without an answer. "unavailable": whether it still runs isn't known. */
export type PeopleCardStatus = 'editable' | 'assigned' | 'expired' | 'unavailable';
export type PeopleCardBadge = 'new' | 'me';

export interface PeopleCardViewProps {
  readonly headline: string;
  readonly quote?: string;
  readonly description?: string;
  readonly pickerAriaLabel: string;
  readonly selected?: { readonly id: string; readonly displayName: string; readonly badge?: PeopleCardBadge };
  readonly badgeLabel: (badge: PeopleCardBadge) => string;
  readonly ctaLabel: string;
  readonly busy: boolean;
  readonly status?: PeopleCardStatus;
  readonly onOpenPicker: () => void;
  readonly onAssign: () => void;
  readonly appearance?: CardAppearance | undefined;
}

const formatQuote = (quote: string) => `“${quote}”`;

/** Asks who a speaker is, with somebody proposed. */
export function PeopleCardView({ selected, status = 'editable', busy, appearance, ...card }: PeopleCardViewProps) {
  const isEditable = status === 'editable';
  const text = card.description || (card.quote && formatQuote(card.quote));
  return (
    <Card as="article" {...appearance}>
      <CardInner>
        <CardHeader headline={card.headline} />
        {text && (
          <p dir="auto" className={styles.text}>
            {text}
          </p>
        )}
        <button
          type="button"
          className={styles.person}
          aria-label={`${card.pickerAriaLabel}: ${selected?.displayName ?? '—'}`}
          data-assigned={status === 'assigned' || undefined}
          disabled={busy || !isEditable}
          onClick={card.onOpenPicker}
        >
          {selected && <MatchAvatar size={20} match={selected} />}
          <span className={styles.name}>{selected?.displayName ?? '—'}</span>
          {selected?.badge && <Tag>{card.badgeLabel(selected.badge)}</Tag>}
          {isEditable && <ChevronDown {...iconStroke(14)} aria-hidden />}
        </button>
        <CardActions>
          <CardButton
            variant={isEditable ? 'primary' : 'secondary'}
            pending={busy}
            disabled={busy || !isEditable || !selected}
            onClick={card.onAssign}
          >
            {card.ctaLabel}
          </CardButton>
        </CardActions>
      </CardInner>
    </Card>
  );
}
