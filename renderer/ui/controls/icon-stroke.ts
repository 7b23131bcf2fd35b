/** The width of an icon's lines on the screen, by the icon's size. */
const ICON_STROKE_WIDTH = { 8: 1, 12: 1, 14: 1, 16: 1.2, 18: 1.2, 20: 1.2, 24: 1.5 } as const;

export type IconSize = keyof typeof ICON_STROKE_WIDTH;

/** The properties that draw a stroke icon at a size with the kit's fine lines. */
export const iconStroke = (size: IconSize) => ({ size, strokeWidth: ICON_STROKE_WIDTH[size], absoluteStrokeWidth: true }) as const;
