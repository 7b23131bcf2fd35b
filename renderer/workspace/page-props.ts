import type { AskZelu } from './ask-zelu.ts';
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
}
