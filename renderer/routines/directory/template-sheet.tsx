import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { DialogChrome, DialogCloseButton } from '../../ui/dialogs/dialog-chrome.tsx';
import { useHiddenEdges } from '../../ui/hidden-edges.ts';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import type { SidekickTemplate } from '../models.ts';
import type { TemplateSheetView } from './directory-views.ts';
import styles from './routine-sheet.module.css';
import { RoutineSheetBody } from './routine-sheet-body.tsx';

export interface TemplateSheetProps {
  sheet: TemplateSheetView | null;
  /** It stays open until that is done. */
  enabling: boolean;
  onClose: () => void;
  onEnable: (template: SidekickTemplate) => void;
}

/** Says what a template would do, and turns it on. */
export function TemplateSheet({ sheet, enabling, onClose, onEnable }: TemplateSheetProps) {
  const { t } = useTranslation();
  const isActive = useScreenActive();
  // A sheet that is closing still shows what it was about.
  const [last, setLast] = useState(sheet);
  if (sheet && sheet !== last) setLast(sheet);
  if (!last || (!sheet && !isActive)) return null;
  const { template, facts, samples } = last;
  return (
    <DialogChrome
      open={sheet !== null && isActive}
      onClose={onClose}
      label={template.name}
      showClose={false}
      busy={enabling}
      className={styles.dialog}
      aria-describedby={undefined}
    >
      <SheetScroller>
        <RoutineSheetBody
          {...template}
          facts={facts}
          samples={samples}
          action={
            <Button variant="primary" fullWidth size="lg" pending={enabling} onClick={() => onEnable(template)}>
              {t('sidekick.library.enable')}
            </Button>
          }
        />
      </SheetScroller>
      <DialogCloseButton className={styles.close} label={t('common.closePlain')} disabled={enabling} onClick={onClose} />
    </DialogChrome>
  );
}

/** Marked while there is more to read below. */
function SheetScroller({ children }: { children: React.ReactNode }) {
  const { ref, edges, onScroll } = useHiddenEdges<HTMLDivElement>('y', undefined);
  return (
    <div ref={ref} className={styles.scroller} data-more-below={edges.end || undefined} onScroll={onScroll}>
      {children}
    </div>
  );
}
