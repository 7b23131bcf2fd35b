import { PRODUCTION_WEB_BASE_URL } from '../../common/addresses.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { buildShareUrl, type ShareRequest } from '../../common/share-links.ts';

/** Makes a public link, a new one each time. `openShareLinkExternally` opens it. */
export async function createShareLink(request: ShareRequest): Promise<string> {
  const release = await window.zelu?.release?.getSnapshot();
  const share = await zeluServerSdk.share.create(request);
  if (!share?.path) throw new Error('Share link was created without a path.');
  return buildShareUrl(share.path, request.type, release?.server.webBaseUrl ?? PRODUCTION_WEB_BASE_URL);
}
