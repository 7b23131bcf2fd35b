import { Slots } from '../../common/concurrency/slots.ts';

/** Only what these read is decoded, whatever a file's name or type says. Vector images could name further files. */
const LOADERS = ['Jpeg', 'Png', 'Webp', 'Nsgif', 'Heif'].flatMap((format) =>
  ['File', 'Buffer'].map((source) => `VipsForeignLoad${format}${source}`),
);

const MAX_SIDE = 480;
const MAX_PIXELS = 100_000_000;

/**
 * A file of a kilobyte can hold a picture that takes ten seconds and a gigabyte to draw. Whatever reads or writes files
 * needs the same four threads, so some of them always stay free.
 */
const drawings = new Slots(2);

async function loadSharp() {
  const { default: sharp } = await import('sharp');
  sharp.block({ operation: ['VipsForeignLoad'] });
  sharp.unblock({ operation: LOADERS });
  // It would hold pictures that are asked for once.
  sharp.cache(false);
  return sharp;
}

let loaded: ReturnType<typeof loadSharp> | undefined;
const sharpOnDemand = () => (loaded ??= loadSharp());

export interface PictureSize {
  readonly format: string;
  readonly width: number;
  readonly height: number;
}

/** Reads how large the picture in a file is when it stands upright. */
export async function measurePicture(path: string): Promise<PictureSize> {
  const sharp = await sharpOnDemand();
  const { format, autoOrient } = await sharp(path).metadata();
  return { format, ...autoOrient };
}

/** Draws a photo or picture upright and small, in the threads of its library. Takes its path or its bytes. */
export async function drawSmallPicture(picture: string | Uint8Array): Promise<Uint8Array> {
  const sharp = await sharpOnDemand();
  return drawings.run(() =>
    sharp(picture, { limitInputPixels: MAX_PIXELS, failOn: 'error' })
      .autoOrient()
      .resize(MAX_SIDE, MAX_SIDE, { fit: 'inside', withoutEnlargement: true })
      .webp()
      .toBuffer(),
  );
}
