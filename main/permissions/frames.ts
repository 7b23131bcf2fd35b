import * as v from 'valibot';
import type { PageFrame } from '../../common/permissions.ts';
import type { Rectangle } from '../../platform/desktop/api.ts';
import type { ScreenFrame } from '../native/permission-overlays.ts';

const finite = v.pipe(v.number(), v.finite());
const positive = v.pipe(finite, v.gtValue(0));

/** A place in a page. */
export const Frame = v.object({ x: finite, y: finite, width: positive, height: positive });

/** The same place as macOS counts it: from the bottom left of the primary display. */
export const toAppKitScreenFrame = ({ x, y, width, height }: PageFrame, content: Rectangle, displayHeight: number): ScreenFrame => ({
  x: content.x + x,
  y: displayHeight - (content.y + y) - height,
  width,
  height,
});
