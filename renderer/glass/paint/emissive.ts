/** Pictures whose light goes beyond white: where they lie over something, they brighten it by more than white paint would. */

/** The type that comes with the compiler doesn't know half floats yet. */
const STAGING_SETTINGS = { alpha: true, colorType: 'float16' };

/** Its colours aren't multiplied by their alpha, and 1 is white. */
export const createEmissiveImageData = (width: number, height: number): ImageData =>
  new ImageData(width, height, { pixelFormat: 'rgba-float16' });

/** Replaces what is there. */
export function putEmissiveImageData(context: CanvasRenderingContext2D, image: ImageData): void {
  // Written directly, all light above white is lost. On its way over a canvas of half floats it is first multiplied by its alpha.
  const staging = new OffscreenCanvas(image.width, image.height);
  const stagingContext = staging.getContext('2d', STAGING_SETTINGS);
  if (!stagingContext) {
    context.putImageData(image, 0, 0);
    return;
  }
  stagingContext.putImageData(image, 0, 0);
  context.save();
  context.globalCompositeOperation = 'copy';
  context.drawImage(staging, 0, 0);
  context.restore();
  // Frees its memory at once.
  staging.width = staging.height = 0;
}
