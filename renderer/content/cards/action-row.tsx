import type { ReactNode } from 'react';
import { Button } from '../../ui/controls/button.tsx';
import { resolveAction, variantBesideLead } from './card-action.ts';
import type { CardAction, CardContext, CardFormValues } from './card-context.ts';
import { isCardFormExpired } from './forms/expiry.ts';
import { CardActions, CardButton } from './frame/card-frame.tsx';
import type { LocalCard } from './model/local-card.ts';

/** How many entries of a card's list of actions are looked at. */
export const MAX_CARD_ACTIONS = 4;

export interface ActionRowProps {
  card: LocalCard;
  ctx: CardContext;
  /** As the assistant wrote them. */
  actions: readonly unknown[];
  defaultVariant: 'primary' | 'secondary';
  busy?: boolean | undefined;
  disabled?: boolean;
  /** Goes along with every press. */
  form?: CardFormValues | undefined;
  /** The moment in seconds from which on nothing can be pressed. */
  expiresAt?: number | undefined;
  requiredFormMissing?: boolean;
  className?: string | undefined;
  buttonClassName?: string | undefined;
  /** Stands before the buttons. */
  leading?: ReactNode;
  /** Draws the buttons as those of a page, not of a card. */
  dialogButtons?: boolean;
}

/** The buttons of a card. */
export function ActionRow({
  card,
  ctx,
  actions,
  defaultVariant,
  busy = false,
  disabled = false,
  form,
  expiresAt,
  requiredFormMissing = false,
  className,
  buttonClassName,
  leading,
  dialogButtons = false,
}: ActionRowProps) {
  const resolved = actions.slice(0, MAX_CARD_ACTIONS).flatMap((raw) => resolveAction(raw) ?? []);
  if (resolved.length === 0 && !leading) return null;
  const primary = resolved.find(({ variant }) => variant === 'primary');
  const [first] = resolved;

  const press = (action: CardAction) => {
    if (!isCardFormExpired(expiresAt)) ctx.onAction?.(card, form ? { ...action, form } : action);
  };
  return (
    <CardActions className={className}>
      {leading}
      {resolved.map((action, index) => {
        const isBlocked = requiredFormMissing && (!primary || action === primary);
        const isLead = action === (primary ?? first);
        const variant = isLead ? (action.variant ?? defaultVariant) : variantBesideLead(action);
        const shared = {
          className: buttonClassName,
          disabled: disabled || busy || action.raw.disabled === true || isBlocked,
          onClick: () => press(action),
          children: action.label,
        };
        // The same action can stand in a card twice.
        const key = `${action.action}#${index}`;
        if (!dialogButtons) return <CardButton key={key} variant={variant} {...shared} />;
        return (
          <Button
            key={key}
            variant={variant === 'primary' ? 'primary' : 'ghost'}
            {...(variant === 'destructive' && { tone: 'danger' })}
            pending={busy && isLead}
            {...shared}
          />
        );
      })}
    </CardActions>
  );
}
