import { isRecord } from '../../common/server/answers.ts';

/** The summary as a tree: groups with their points. It is read so that a record of another version never fails a page. */

export interface FishboneGroup {
  readonly id: string;
  /** May be empty, as all texts here. */
  readonly title: string;
  readonly points: readonly FishbonePoint[];
}

export interface FishbonePoint {
  readonly id: string;
  readonly title: string;
  readonly body: string;
}

/** As the server sends it. */
export const normalizeFishboneTree = (value: unknown): FishboneGroup[] => groupsOf(value, 'children');

/** As a page has stored it. */
export const normalizeFishboneGroups = (value: unknown): FishboneGroup[] => groupsOf(value, 'points');

function groupsOf(value: unknown, pointsKey: string): FishboneGroup[] {
  return recordsOf(value).flatMap(({ id, title, [pointsKey]: points }) =>
    typeof id === 'string' && typeof title === 'string' ? { id, title, points: pointsOf(points) } : [],
  );
}

const pointsOf = (value: unknown): FishbonePoint[] =>
  recordsOf(value).flatMap(({ id, title, body }) => (typeof id === 'string' ? { id, title: textOf(title), body: textOf(body) } : []));

const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
