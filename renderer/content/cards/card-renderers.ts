import type { ComponentType } from 'react';
import type { CardRendererProps } from './card-context.ts';

/** The card types with a look of their own. */
export const SEMANTIC_CARD_RENDERERS: Readonly<Record<string, ComponentType<CardRendererProps>>> = {};
