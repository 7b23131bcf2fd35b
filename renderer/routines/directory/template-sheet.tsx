import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import type { SidekickTemplate } from '../models.ts';
import type { TemplateSheetView } from './directory-views.ts';
import { RoutineSheet, useLastShown } from './routine-sheet.tsx';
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
  const shown = useLastShown(sheet);
  if (!shown) return null;
  const { template, facts, samples } = shown;
  return (
    <RoutineSheet open={sheet !== null} label={template.name} busy={enabling} onClose={onClose}>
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
    </RoutineSheet>
  );
}
