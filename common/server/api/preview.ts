import { requireImage } from '../answers.ts';
import { area, post, postForFile, request } from '../area.ts';

/** Pictures of files, pages and films, on the API server. */
export class PreviewApi extends area({
  resourceScreenshot: postForFile('/resource/screenshot', request(), requireImage),
  webpageScreenshot: postForFile('/webpage/screenshot', request(), requireImage),
  videoCover: post('/webpage/video_cover', request()),
}) {}
