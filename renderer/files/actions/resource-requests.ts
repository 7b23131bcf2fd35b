import type { BridgeResult } from '../../../common/bridge-result.ts';
import { createShareLink } from '../../server/share-links.ts';
import { currentUser } from '../../store.ts';
import { openShareLinkExternally } from '../../ui/links/external-links.ts';
import type { ResourceActions } from '../file-view.ts';
import { NativeBridgeError } from '../native-bridge-error.ts';

/** How stored files leave Zelu. */

type SavedFile = Pick<ResourceActions, 'resourceId' | 'fileName'>;

/** Answers false when the user has closed the dialog that asks where to save. */
export const downloadResource = ({ resourceId, fileName }: SavedFile): Promise<boolean> =>
  isSaved(window.zelu?.resource?.download({ resourceId, fileName }), 'Resource download requires the desktop app.');

/** Only for Markdown. Otherwise like `downloadResource`. */
export const exportResourcePdf = ({ resourceId, fileName }: SavedFile): Promise<boolean> =>
  isSaved(window.zelu?.resource?.exportPdf({ resourceId, fileName }), 'PDF export requires the desktop app.');

async function isSaved(request: Promise<BridgeResult> | undefined, missing: string): Promise<boolean> {
  const answer = await request;
  if (!answer) throw new Error(missing);
  if (answer.ok || answer.reason === 'cancelled') return answer.ok;
  throw new NativeBridgeError(answer.reason, answer.message);
}

/** Shows the file in the user's own browser. Nobody else can open the address. */
export async function openResourceShareLink(resourceId: string): Promise<void> {
  const isSameUser = currentUser();
  const url = await createShareLink({ type: 'resource_view', resource_id: resourceId });
  if (isSameUser()) await openShareLinkExternally(url);
}

/** The address of a page that shows the file to everybody. */
export const createResourceShareLink = (resourceId: string): Promise<string> =>
  createShareLink({ type: 'resource', resource_id: resourceId });
