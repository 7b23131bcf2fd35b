import type { ReactNode } from 'react';
import { cleanText } from '../../../../common/loose-values.ts';
import { Card, type CardProps } from '../../../ui/surfaces/card.tsx';
import type { CardContext, CardRendererProps } from '../card-context.ts';
import { CardInner } from '../frame/card-frame.tsx';

export interface TypedCardProps extends Pick<CardRendererProps, 'appearance'>, Pick<CardProps, 'onOpen' | 'openLabel'> {
  children: ReactNode;
}

/** The surface of a card with a look of its own. */
export const TypedCard = ({ appearance, children, ...open }: TypedCardProps) => (
  <Card as="article" interactive={open.onOpen !== undefined} {...appearance} {...open}>
    <CardInner>{children}</CardInner>
  </Card>
);

export const timestampLabel = ({ formatTimestamp }: CardContext, value: unknown): string =>
  value === undefined || value === null ? '' : (formatTimestamp?.(value) ?? cleanText(value));

export { listOf } from '../../../../common/loose-values.ts';

/** Puts a value in the place that a text leaves for it, as it is. */
export const fillIn = (text: string, name: string, value: string): string => text.replace(`{${name}}`, () => value);
