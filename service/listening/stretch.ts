/** A part of a session, in milliseconds since its start. The end doesn't belong to it. */
export interface Stretch {
  readonly startMs: number;
  readonly endMs: number;
}

export const WHOLE_SESSION: Stretch = { startMs: 0, endMs: Number.MAX_SAFE_INTEGER };

export const isWithin = ({ startMs, endMs }: Stretch, moment: number): boolean => moment >= startMs && moment < endMs;
