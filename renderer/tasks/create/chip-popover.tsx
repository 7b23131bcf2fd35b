import type { LucideIcon } from 'lucide-react';
import { Popover } from 'radix-ui';
import { type ReactNode, useId, useState } from 'react';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import styles from './chip-popover.module.css';

export interface ChipProps {
  icon: LucideIcon;
  /** Shown as something that the user has set. */
  isSet: boolean;
  children: string;
}

/** The look of a setting in the dialog's toolbar. */
export const chipLook = ({ icon: Icon, isSet, children }: ChipProps) => ({
  size: 'compact' as const,
  appearance: 'bare' as const,
  className: styles.chip,
  'data-set': isSet || undefined,
  children: (
    <>
      <Icon {...iconStroke(14)} aria-hidden />
      {children}
    </>
  ),
});

export interface ChipPopoverProps extends ChipProps {
  title: string;
  hint: string;
  /** Draws what the panel holds. `close` is for after a choice. */
  panel(close: () => void): ReactNode;
}

/** A setting that is chosen in a panel above its chip. While the panel is open, a click elsewhere only closes it. */
export function ChipPopover({ title, hint, panel, ...chip }: ChipPopoverProps) {
  const [open, setOpen] = useState(false);
  const ids = useId();
  return (
    <Popover.Root open={open} onOpenChange={setOpen} modal>
      <Popover.Trigger asChild>
        <Button {...chipLook(chip)} />
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Content
          className={styles.panel}
          align="start"
          sideOffset={6}
          collisionPadding={12}
          aria-modal={false}
          aria-labelledby={`${ids}title`}
          aria-describedby={`${ids}hint`}
        >
          <header>
            <h3 id={`${ids}title`} className={styles.title}>
              {title}
            </h3>
            <p id={`${ids}hint`} className={styles.hint}>
              {hint}
            </p>
          </header>
          {panel(() => setOpen(false))}
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}
