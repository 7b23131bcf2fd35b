import { Component, type ComponentProps, createRef } from 'react';
import { easingCss, timing } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../reduced-motion.ts';

const ROW = '[data-moving-row]';

type Tops = ReadonlyMap<HTMLElement, number>;

export interface MovingRowsProps extends ComponentProps<'div'> {
  /** The rows move when this is another one, and jump with every other change. */
  order: unknown;
}

/** A list whose rows make room and close up: elements with `data-moving-row` move from where they were to where they are. */
export class MovingRows extends Component<MovingRowsProps> {
  readonly #list = createRef<HTMLDivElement>();

  override getSnapshotBeforeUpdate({ order }: MovingRowsProps): Tops | null {
    return order === this.props.order || prefersReducedMotion() ? null : this.#tops();
  }

  override componentDidUpdate(_props: MovingRowsProps, _state: unknown, before: Tops | null): void {
    if (!before) return;
    const { durationMs: duration, easing } = timing('expand');
    for (const [row, top] of this.#tops()) {
      const distance = (before.get(row) ?? top) - top;
      if (distance !== 0) row.animate({ transform: [`translateY(${distance}px)`, 'none'] }, { duration, easing: easingCss(easing) });
    }
  }

  override render() {
    const { order: _, ...attributes } = this.props;
    return <div {...attributes} ref={this.#list} />;
  }

  /** Only of the rows that the user may see on the way. */
  #tops(): Tops {
    const rows = [...(this.#list.current?.querySelectorAll<HTMLElement>(ROW) ?? [])];
    const tops = rows.map((row) => [row, row.getBoundingClientRect().top] as const);
    return new Map(tops.filter(([, top]) => top > -innerHeight && top < 2 * innerHeight));
  }
}
