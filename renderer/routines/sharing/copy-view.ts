import { type SheetFact, type SheetSample, sidekickTemplateSheetView } from '../directory/directory-views.ts';
import type { RoutineCopy, RoutinePreview, SharedRoutineCopy } from './share-clients.ts';

/** A shared copy as its sheet shows it. */
export interface RoutineCopyView {
  readonly name: string;
  readonly tagline?: string;
  readonly icon: string;
  readonly iconUrl: string;
  readonly facts: readonly SheetFact[];
  readonly samples: readonly SheetSample[];
}

/** It reads like a template. */
function copyView({ name, tagline, icon, iconUrl, triggerText, reads, samples }: RoutineCopy, id: string): RoutineCopyView {
  const { facts, samples: shownSamples } = sidekickTemplateSheetView({
    ...{ id, name, goal: '', tagline, icon, iconUrl, seedMessage: '', triggerText },
    library: { categoryId: '', reads, enableMode: 'template', samples },
  });
  return { name, ...(tagline && { tagline }), icon, iconUrl, facts, samples: shownSamples };
}

export const routineSharePreviewView = (preview: RoutinePreview): RoutineCopyView => copyView(preview, preview.snapshotId);
export const sharedRoutineView = (routine: SharedRoutineCopy): RoutineCopyView => copyView(routine, '');
