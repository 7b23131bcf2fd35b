import type { Rectangle, Size } from './api.ts';

export const sameSize = (one: Size, other: Size): boolean => one.width === other.width && one.height === other.height;

export const sameBounds = (one: Rectangle, other: Rectangle): boolean => one.x === other.x && one.y === other.y && sameSize(one, other);
