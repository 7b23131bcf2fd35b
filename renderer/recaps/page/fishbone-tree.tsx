import { useLayoutEffect, useRef, useState } from 'react';
import { isEqual } from '../../../common/equal.ts';
import type { FishboneGroup, FishbonePoint } from '../fishbone-groups.ts';
import { type FishboneGroupBox, fishbonePaths } from './fishbone-connectors.ts';
import styles from './fishbone-tree.module.css';

const TONES = ['indigo', 'orange', 'green', 'pink'] as const;

/** The summary as a tree: each topic with its points. */
export function FishboneTree({ groups }: { groups: readonly FishboneGroup[] }) {
  const tree = useRef<HTMLDivElement>(null);
  const lines = useFishboneLines(tree, groups);
  return (
    <div ref={tree} className={styles.tree} data-text-selectable="true">
      {lines.paths.length > 0 && (
        <svg aria-hidden className={styles.lines} {...lines.size} viewBox={`0 0 ${lines.size.width} ${lines.size.height}`}>
          {lines.paths.map((path) => (
            <path key={path} d={path} />
          ))}
        </svg>
      )}
      {groups.map(({ id, title, points }, index) => (
        <section key={id} className={styles.group} data-tone={TONES[index % TONES.length]}>
          <h3 className={styles.chip}>{title}</h3>
          {points.length > 0 && (
            <ul className={styles.points}>
              {points.map((point) => (
                <FishbonePointRow key={point.id} {...point} />
              ))}
            </ul>
          )}
        </section>
      ))}
    </div>
  );
}

function FishbonePointRow(point: FishbonePoint) {
  const { title, body } = fishbonePointCopy(point);
  if (!title && !body) return null;
  return (
    <li>
      <strong>{title}</strong>
      {body && ` ${body}`}
    </li>
  );
}

/** Without the colon that may stand between the two, as their looks tell them apart. */
export const fishbonePointCopy = ({ title, body }: Pick<FishbonePoint, 'title' | 'body'>) => ({
  title: title.trim().replace(/(\s*[:：])+$/, ''),
  body: body.trim().replace(/^([:：]\s*)+/, ''),
});

interface FishboneLines {
  readonly size: { readonly width: number; readonly height: number };
  readonly paths: readonly string[];
}

const NO_LINES: FishboneLines = { size: { width: 0, height: 0 }, paths: [] };

/** Measures the tree before it is painted, so that its lines are never late, and again whenever a part of it changes its size. */
function useFishboneLines(tree: { readonly current: HTMLElement | null }, groups: readonly FishboneGroup[]): FishboneLines {
  const [lines, setLines] = useState(NO_LINES);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other groups are other elements
  useLayoutEffect(() => {
    const element = tree.current;
    if (!element) return;
    const measure = () => {
      const next = measureLines(element);
      setLines((last) => (isEqual(last, next) ? last : next));
    };
    measure();
    const observer = new ResizeObserver(measure);
    for (const part of [element, ...element.querySelectorAll('h3, li')]) observer.observe(part);
    return () => observer.disconnect();
  }, [tree, groups]);
  return lines;
}

function measureLines(tree: HTMLElement): FishboneLines {
  const origin = tree.getBoundingClientRect();
  const boxOf = (element: Element) => {
    const { left, top, bottom } = element.getBoundingClientRect();
    return { left: left - origin.left, middle: (top + bottom) / 2 - origin.top, bottom: bottom - origin.top };
  };
  const groups = [...tree.querySelectorAll('section')].flatMap((group): FishboneGroupBox[] => {
    const chip = group.querySelector('h3');
    return chip ? [{ chip: boxOf(chip), bottom: boxOf(group).bottom, points: [...group.querySelectorAll('li')].map(boxOf) }] : [];
  });
  return { size: { width: Math.ceil(origin.width), height: Math.ceil(origin.height) }, paths: fishbonePaths(groups) };
}
