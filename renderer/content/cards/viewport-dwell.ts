import { useCallback, useEffect, useState } from 'react';

interface Observed {
  readonly cardId: string;
  timer?: ReturnType<typeof setTimeout> | undefined;
}

const EMPTY: ReadonlySet<string> = new Set();
const having = (ids: ReadonlySet<string>, id: string) => (ids.has(id) ? ids : new Set([...ids, id]));
const lacking = (ids: ReadonlySet<string>, id: string) => (ids.has(id) ? new Set([...ids].filter((each) => each !== id)) : ids);

/** Which cards are in view, and which have been so for `dwellMs`. `observe(cardId)` is the card's `ref`. */
export function useViewportDwell(dwellMs: number) {
  const [dwelledIds, setDwelled] = useState(EMPTY);
  const [visibleIds, setVisible] = useState(EMPTY);
  const [watch] = useState(() => new ViewportWatch(dwellMs, setDwelled, setVisible));
  useEffect(() => () => watch.end(), [watch]);
  return { dwelledIds, visibleIds, observe: useCallback((cardId: string) => watch.observe(cardId), [watch]) };
}

type Update = (change: (ids: ReadonlySet<string>) => ReadonlySet<string>) => void;

class ViewportWatch {
  readonly #callbacks = new Map<string, (element: Element | null) => void>();
  readonly #elements = new Map<string, Element>();
  readonly #observed = new Map<Element, Observed>();
  readonly #dwelled = new Set<string>();
  #observer: IntersectionObserver | undefined;

  readonly #dwellMs: number;
  readonly #setDwelled: Update;
  readonly #setVisible: Update;

  constructor(dwellMs: number, setDwelled: Update, setVisible: Update) {
    this.#dwellMs = dwellMs;
    this.#setDwelled = setDwelled;
    this.#setVisible = setVisible;
  }

  /** The same callback for the same card, else each drawing would begin its time anew. */
  observe(cardId: string): (element: Element | null) => void {
    let callback = this.#callbacks.get(cardId);
    if (!callback) {
      callback = (element) => {
        this.#detach(cardId);
        if (element) this.#attach(cardId, element);
      };
      this.#callbacks.set(cardId, callback);
    }
    return callback;
  }

  /** Nothing is in view any more. A screen that comes back begins anew, since it has heard of no change. */
  end(): void {
    for (const { timer } of this.#observed.values()) clearTimeout(timer);
    this.#observed.clear();
    this.#elements.clear();
    this.#observer?.disconnect();
    this.#observer = undefined;
    this.#dwelled.clear();
    this.#setDwelled(() => EMPTY);
    this.#setVisible(() => EMPTY);
  }

  #attach(cardId: string, element: Element): void {
    if (!('IntersectionObserver' in window)) {
      this.#setVisible((ids) => having(ids, cardId));
      this.#setDwelled((ids) => having(ids, cardId));
      return;
    }
    this.#observer ??= new IntersectionObserver((entries) => {
      for (const { target, isIntersecting } of entries) this.#see(target, isIntersecting);
    });
    this.#elements.set(cardId, element);
    this.#observed.set(element, { cardId });
    this.#observer.observe(element);
  }

  #detach(cardId: string): void {
    const element = this.#elements.get(cardId);
    if (!element) return;
    this.#see(element, false);
    this.#observer?.unobserve(element);
    this.#observed.delete(element);
    this.#elements.delete(cardId);
  }

  #see(element: Element, isVisible: boolean): void {
    const observed = this.#observed.get(element);
    if (!observed) return;
    const { cardId } = observed;
    this.#setVisible((ids) => (isVisible ? having(ids, cardId) : lacking(ids, cardId)));
    if (!isVisible) {
      clearTimeout(observed.timer);
      observed.timer = undefined;
    } else if (!this.#dwelled.has(cardId)) {
      observed.timer ??= setTimeout(() => {
        this.#dwelled.add(cardId);
        this.#setDwelled((ids) => having(ids, cardId));
      }, this.#dwellMs);
    }
  }
}
