import type { ReactNode } from 'react';
import type { CardContext } from '../card-context.ts';
import type { GeneratedComponent } from '../model/card-payload.ts';
import type { LocalCard } from '../model/local-card.ts';
import type { CardSlot } from '../slots/slot-stack.tsx';
import { drawChartBar, drawChartLine, drawChartTrend } from './chart-components.tsx';
import { actionablePreview, type Draw, type Drawing, Fallback } from './drawing.tsx';
import { countFileComponents } from './files.tsx';
import {
  drawAudioPlayer,
  drawEmail,
  drawFile,
  drawImageGrid,
  drawImageOneUp,
  drawImageRow,
  drawLink,
  drawMapPin,
  drawProduct,
  drawReferenceItem,
  drawSlide,
  drawStorePin,
  drawVideo,
} from './preview-components.tsx';
import {
  drawBulletedList,
  drawCalendar,
  drawCode,
  drawDiffHighlight,
  drawKvRowGroup,
  drawMessage,
  drawMetricGroup,
  drawNumberedList,
  drawProgressBar,
  drawQuoteExcerpt,
  drawStepProgress,
  drawText,
  drawTextExcerpt,
  drawUnavailable,
} from './text-components.tsx';
import { displayText } from './values.ts';

interface ComponentType {
  readonly draw: Draw;
  /** Whether it brings a surface of its own in such a place. */
  readonly isContained?: (place: Pick<Drawing, 'ctx' | 'severalFiles'>) => boolean;
  /** Its own controls run the component's action. Others are pressed as a whole. */
  readonly isSelfInteractive?: true;
}

const contained = { isContained: () => true };
const selfInteractive = { isSelfInteractive: true } as const;
const file: ComponentType = { draw: drawFile, isContained: ({ severalFiles }) => !severalFiles, ...selfInteractive };

/** All that a card can be made of. */
export const COMPONENT_TYPES: Readonly<Record<string, ComponentType>> = {
  Text: { draw: drawText },
  TextExcerpt: { draw: drawTextExcerpt },
  QuoteExcerpt: { draw: drawQuoteExcerpt },
  NumberedList: { draw: drawNumberedList },
  BulletedList: { draw: drawBulletedList },
  KVRowGroup: { draw: drawKvRowGroup },
  MetricGroup: { draw: drawMetricGroup },
  ProgressBar: { draw: drawProgressBar, ...selfInteractive },
  StepProgress: { draw: drawStepProgress },
  Code: { draw: drawCode, ...contained },
  Link: { draw: drawLink, ...contained, ...selfInteractive },
  ReferenceItem: { draw: drawReferenceItem, ...contained, ...selfInteractive },
  Pdf: file,
  Doc: file,
  Sheet: file,
  Note: file,
  Slide: { draw: drawSlide, ...contained, ...selfInteractive },
  Email: { draw: drawEmail, isContained: ({ ctx }) => !ctx.emailAlwaysExpanded, ...selfInteractive },
  Calendar: { draw: drawCalendar },
  Unavailable: { draw: drawUnavailable },
  Message: { draw: drawMessage },
  ImageOneUp: { draw: drawImageOneUp, ...contained },
  ImageRow: { draw: drawImageRow },
  ImageGrid: { draw: drawImageGrid },
  DiffHighlight: { draw: drawDiffHighlight },
  MapPin: { draw: drawMapPin, ...contained },
  StorePin: { draw: drawStorePin, ...contained, ...selfInteractive },
  AudioPlayer: { draw: drawAudioPlayer, ...contained, ...selfInteractive },
  Video: { draw: drawVideo, ...contained, ...selfInteractive },
  Product: { draw: drawProduct, ...contained, ...selfInteractive },
  ChartBar: { draw: drawChartBar, ...contained },
  ChartLine: { draw: drawChartLine, ...contained },
  ChartTrend: { draw: drawChartTrend, ...contained },
};

const typeOf = ({ type }: GeneratedComponent) => (Object.hasOwn(COMPONENT_TYPES, type) ? COMPONENT_TYPES[type] : undefined);

export function renderComponent(
  component: GeneratedComponent,
  ctx: CardContext,
  componentAction?: () => void,
  severalFiles = false,
): ReactNode {
  const drawn = typeOf(component)?.draw({ component, props: component.props, ctx, componentAction, severalFiles });
  return drawn || <Fallback text={component.fallbackText} ctx={ctx} />;
}

export interface GeneratedComponentProps {
  card: LocalCard;
  component: GeneratedComponent;
  ctx: CardContext;
}

const actionOf = ({ card, component: { type }, ctx: { onAction } }: GeneratedComponentProps, action: string | undefined) =>
  action && onAction ? () => void onAction(card, { action, label: type, raw: {} }) : undefined;

/** A component of a card, which is pressed as a whole where it has an action and no control for it. */
export function GeneratedComponentView(view: GeneratedComponentProps) {
  const { card, component, ctx } = view;
  const ownAction = component.type === 'ProgressBar' ? displayText(component.props.action) : undefined;
  const componentAction = actionOf(view, component.action ?? ownAction);
  const drawn = renderComponent(component, ctx, componentAction, countFileComponents(card) > 1);
  if (typeOf(component)?.isSelfInteractive) return drawn;
  return actionablePreview(drawn, componentAction, component.fallbackText || component.type);
}

/** A file without a card around it. */
export const StandaloneFileView = (view: GeneratedComponentProps) =>
  renderComponent(view.component, view.ctx, actionOf(view, view.component.action));

export function generatedComponentSlots(card: LocalCard, components: readonly GeneratedComponent[], ctx: CardContext): CardSlot[] {
  const place = { ctx, severalFiles: countFileComponents(card) > 1 };
  return components.map((component, index) => ({
    key: `component:${index}`,
    shape: typeOf(component)?.isContained?.(place) ? 'contained' : 'bare',
    node: <GeneratedComponentView card={card} component={component} ctx={ctx} />,
  }));
}
