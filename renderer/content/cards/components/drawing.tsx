import type { ReactNode } from 'react';
import { openCardReference } from '../../../ui/links/open-link.ts';
import { Card, clickStartedInInteractiveChild } from '../../../ui/surfaces/card.tsx';
import { type CardContext, translate } from '../card-context.ts';
import type { GeneratedComponent } from '../model/card-payload.ts';
import styles from './components.module.css';
import { cutText } from './values.ts';

/** What a component is drawn with. */
export interface Drawing {
  readonly component: GeneratedComponent;
  readonly props: GeneratedComponent['props'];
  readonly ctx: CardContext;
  /** Runs the action that the component itself names. */
  readonly componentAction?: (() => void) | undefined;
  /** The card holds more than one file. */
  readonly severalFiles: boolean;
}

/** Draws one type of component; nothing when its data leaves nothing to draw. */
export type Draw = (drawing: Drawing) => ReactNode;

/** In the place of a component that can't be drawn. */
export const Fallback = ({ text, ctx }: { text: string; ctx: CardContext }) => (
  <p className={styles.fallback} data-card-component="fallback">
    {text || translate(ctx, 'chat.card.generic.unsupportedComponent')}
  </p>
);

/** Each entry may hold a text with a layout of its own. */
export const MOST_ITEMS = 100;

/** How many entries of a list to keep. */
export const maxItems = ({ displayLimits }: GeneratedComponent, cap: number): number =>
  Math.min(MOST_ITEMS, Math.max(1, Math.floor(displayLimits?.maxItems ?? cap)));

export const truncate = (text: string, { displayLimits }: GeneratedComponent): string =>
  displayLimits?.maxChars === undefined ? text : cutText(text, Math.max(1, Math.floor(displayLimits.maxChars)));

/** Opens the address that a component names, else does what the component itself is for. */
export const opening = (url: string, componentAction?: () => void): (() => void) | undefined =>
  url ? () => openCardReference(url) : componentAction;

/** Makes the whole of it one thing to press. What it holds to press keeps working for itself. */
export function actionablePreview(node: ReactNode, onOpen: (() => void) | undefined, label?: string): ReactNode {
  if (!onOpen) return node;
  return (
    <Card
      className={styles.openable}
      elevation="none"
      border="none"
      background="transparent"
      radius="xl"
      openLabel={label ?? ''}
      onOpen={onOpen}
      onClick={(event) => {
        // The card around it may open something else.
        if (!clickStartedInInteractiveChild(event)) event.stopPropagation();
      }}
    >
      {node}
    </Card>
  );
}
