import { captureRendererException } from '../../analytics/analytics.ts';

/** Says whether the text was saved. */
export type SaveText = (text: string) => boolean | Promise<boolean>;

/** A text whose saving fails wasn't saved. */
export async function trySaving(save: SaveText, text: string): Promise<boolean> {
  try {
    return await save(text);
  } catch (failure) {
    captureRendererException(failure, { error_origin: 'routine-instructions' });
    return false;
  }
}
