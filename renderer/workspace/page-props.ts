import type { AskZelu, PrefillChat } from './ask-zelu.ts';
import type { RouteDetailTarget, WorkspaceOpenTarget } from './navigation/targets.ts';

/** What the workspace gives to each of its pages. */
export interface WorkspacePageProps {
  /** The record that the page shows. */
  readonly detailTarget: RouteDetailTarget | null;
  /** Grows whenever the page is asked for while it shows. */
  readonly reactivationNonce: number;
  readonly onOpenRoute: (target: WorkspaceOpenTarget) => void;
  /** Opens the ask panel beside the page. */
  readonly onAskZelu: AskZelu;
  /** Puts a draft into the chat that was shown last, on its own page. */
  readonly onPrefillChat: PrefillChat;
  /** Puts the draft into the chat that has made what the page shows. Only a page that was opened from that chat has it. */
  readonly onPrefillOutputChat?: PrefillChat;
}
