import type { PickKind } from '../../common/quick-capture.ts';

/** What the menu reports as chosen. */
export type QuickCaptureEntry = 'files' | 'note' | 'record_audio' | 'highlight';

/** What the user can add to the running listening, as every surface with a capture menu is given it. */
export interface QuickCaptureControls {
  /** There is a session to add to. */
  readonly visible: boolean;
  readonly canHighlight: boolean;
  readonly canScreenshot: boolean;
  readonly canCaptureAudio: boolean;
  /** Since when a clip is being recorded, or null. */
  readonly audioStartedAt: number | null;
  /** Something is being saved. */
  readonly busy: boolean;
  readonly noteOpen: boolean;
  onMenuOpenChange(open: boolean): void;
  /** Not every entry has a name. */
  onEntrySelected(entry?: QuickCaptureEntry): void;
  /** Some files may have been left out before they came here. */
  onPickedFiles(files: readonly File[], kind: PickKind, isIncomplete?: boolean): void;
  onScreenshot(): void;
  onHighlight(): void;
  onCaptureAudio(): void;
  onStopAudio(): void;
  onOpenNote(): void;
  onCloseNote(): void;
  /** Answers whether the note is saved. */
  onSaveNote(title: string, body: string): Promise<boolean>;
}
