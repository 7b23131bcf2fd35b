import { i18n } from '../../../common/i18n/i18n.ts';
import type { JsonRecord } from '../../../common/loose-values.ts';
import type { CardProps } from '../../ui/surfaces/card.tsx';
import type { SelectionValue } from './model/card-form.ts';
import type { LocalCard } from './model/local-card.ts';

/** What cards are drawn with: the host's look, and what the host does when the user acts on them. */

/** The host's look of a card's surface. */
export type CardAppearance = Pick<CardProps, 'elevation' | 'border' | 'background' | 'hoverBackground' | 'radius'>;

export type CardFormValue = SelectionValue | readonly SelectionValue[];
/** By field id. */
export type CardFormValues = Readonly<Record<string, CardFormValue | undefined>>;

export interface CardAction {
  /** A link of Zelu, or a word that the card's owner on the server understands. */
  readonly action: string;
  readonly label: string;
  readonly variant?: 'primary' | 'secondary' | 'destructive' | undefined;
  readonly form?: CardFormValues | undefined;
  /** The ids of the chosen options. */
  readonly selection?: readonly string[] | undefined;
  /** What the action was read from. */
  readonly raw: JsonRecord;
}

export interface CardNavigationTarget {
  readonly kind: 'topic' | 'chronicle' | 'recap' | 'capture' | 'resource' | 'task';
  readonly id?: string | undefined;
  readonly path?: string | undefined;
  readonly recapId?: string | undefined;
}

export interface TodoEditRequest {
  readonly id: string;
  readonly content: string;
  readonly flagged: boolean;
  readonly deadlineAt?: number | undefined;
  readonly deadlineLabel?: string | undefined;
  readonly recurrence?: string | undefined;
}

/** Answers whether the server accepted the change. */
type TodoWrite<Rest extends readonly unknown[] = []> = (id: string, ...rest: Rest) => Promise<boolean>;

/** A control shows only where the host can do what it is for. */
export interface CardContext {
  t?(key: string, defaultText: string): string;
  formatTimestamp?(value: unknown): string;
  onAction?(card: LocalCard, action: CardAction): unknown;
  onNavigate?(target: CardNavigationTarget): void;
  onOpenReference?(href: string): void;
  onRetryListeningRecap?(card: LocalCard, chatId: number, recapId?: string): unknown;
  onPromoteTodo?: TodoWrite;
  onToggleTodo?: TodoWrite<[completed: boolean]>;
  onFlagTodo?: TodoWrite<[flagged: boolean]>;
  onDeleteTodo?: TodoWrite;
  onEditTodo?(request: TodoEditRequest): void;
  loadResourceImageUrl?(resourceId: string): Promise<string>;
  loadResourceScreenshotUrl?(resourceId: string): Promise<string>;
  /** The chat that holds the cards and what the user answers in them. */
  readonly chatId?: number | undefined;
  /** What the user has answered in a card before, by field id. */
  loadCardFormState?(cardId: string): Promise<CardFormValues | undefined>;
  readonly emailAlwaysExpanded?: boolean;
  /** Files that come alone stand without a card around them. */
  readonly standaloneFile?: boolean;
}

/** What every renderer of a card type gets. */
export interface CardRendererProps {
  card: LocalCard;
  props: JsonRecord;
  ctx: CardContext;
  /** An action of this card is running. */
  busy?: boolean | undefined;
  appearance?: CardAppearance | undefined;
}

/** A text of the interface. The default stands in where the tables have none, which only keys made from data need. */
export function translate({ t }: CardContext, key: string, defaultText = ''): string {
  return t ? t(key, defaultText) : (i18n.t as (key: string, defaultText?: string) => string)(key, defaultText || undefined);
}
