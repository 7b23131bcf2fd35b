import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { durationMs } from '../../common/motion.ts';
import type { PageCard, PermissionCardId } from '../../common/permissions.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { type SlotFrames, watchSlots } from './card-slots.ts';
import { ONBOARDING_PERMISSION_ORDER, type PermissionsOnboarding } from './use-permissions-onboarding.ts';

export interface NativePermissionCards {
  /** For the list whose items leave the cards their places. */
  readonly listRef: RefObject<HTMLUListElement | null>;
  /** The cards that the user has dragged away. */
  readonly undocked: ReadonlySet<PermissionCardId>;
  /** Fades the cards out, and then runs `next`. */
  readonly leave: (next: () => void) => void;
}

/** Has the system lay a card over each slot, so that the user can drag it to the settings. */
export function useNativePermissionCards({ status, guide }: PermissionsOnboarding, disabled: boolean): NativePermissionCards {
  const { t } = useTranslation();
  const listRef = useRef<HTMLUListElement>(null);
  const [slots, setSlots] = useState<SlotFrames>();
  const [undocked, setUndocked] = useState<ReadonlySet<PermissionCardId>>(new Set());
  const [isLeaving, setIsLeaving] = useState(false);

  useEffect(() => {
    if (!listRef.current) return;
    const end = watchSlots(listRef.current, setSlots);
    return () => {
      end();
      window.zelu?.permissions.clearCards().catch(() => {});
    };
  }, []);

  useEffect(() => {
    if (!slots) return;
    const cards = ONBOARDING_PERMISSION_ORDER.flatMap((id): PageCard | [] => {
      const slot = slots.get(id);
      if (!slot) return [];
      return {
        id,
        slot,
        title: t(`onboarding.permissions.row.${id as 'accessibility'}.title`),
        detail: t(`onboarding.permissions.row.${id as 'accessibility'}.description`),
        actionLabel: t('onboarding.permissions.row.grant'),
        grantedLabel: t('onboarding.permissions.row.granted'),
        granted: status?.[id] ?? false,
      };
    });
    window.zelu?.permissions
      .updateCards({ cards, visible: !isLeaving, interactive: !disabled && status !== null })
      .catch((failure) => captureRendererException(failure, { error_origin: 'onboarding-native-cards' }));
  }, [slots, status, disabled, isLeaving, t]);

  const press = useEffectEvent(guide);
  useEffect(
    () =>
      window.zelu?.permissions.onCardEvent(({ id, kind }) => {
        if (kind === 'action') return press(id);
        setUndocked((last) => (kind === 'undocked' ? new Set([...last, id]) : new Set([...last].filter((other) => other !== id))));
      }),
    [],
  );

  const hasLeft = useRef(false);
  const leave = useCallback((next: () => void) => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    setIsLeaving(true);
    setTimeout(next, durationMs('contentSwap'));
  }, []);
  return { listRef, undocked, leave };
}
