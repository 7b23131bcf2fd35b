/*
 * Draws a picture with an optional heading, text and button, for places that have no content to
 * show. EmptyState and LoadFailedState each pick a picture and pass the rest on to StateMessage,
 * which does the drawing. Nothing here holds state; the words and the click handler come from the
 * caller.
 */
import type { LucideProps } from 'lucide-react';
import type { ComponentType } from 'react';
import { Button } from '../controls/button.tsx';
// Both are drawn in the SVG files beside them and kept at twice the size in which they are shown.
import notLoaded from './not-loaded.webp';
import nothingHere from './nothing-here.webp';
import styles from './state-message.module.css';

export interface StateMessageAction {
  readonly label: string;
  readonly onClick: () => void;
  readonly icon?: ComponentType<LucideProps>;
}

export interface StateMessageProps {
  /** The address of a picture. */
  illustration: string;
  illustrationSize?: { readonly width: number; readonly height: number };
  title?: string;
  text?: string;
  action?: StateMessageAction;
}

/** Says with a picture why there is nothing else to see. */
export function StateMessage({ illustration, illustrationSize = { width: 120, height: 120 }, title, text, action }: StateMessageProps) {
  // JSX takes a lower-case tag for a DOM element, so the icon component needs a capitalised name
  // of its own. It is undefined without an action.
  const Icon = action?.icon;
  return (
    <div className={styles.message}>
      <img src={illustration} alt="" aria-hidden {...illustrationSize} />
      {(title || text) && (
        <div className={styles.copy}>
          {title && <p className={styles.title}>{title}</p>}
          {text && <p className={styles.text}>{text}</p>}
        </div>
      )}
      {action && (
        <Button variant="primary" size="field" onClick={action.onClick}>
          {Icon && <Icon size={16} strokeWidth={2.2} aria-hidden />}
          {action.label}
        </Button>
      )}
    </div>
  );
}

export interface EmptyStateProps {
  title: string;
  text: string;
  illustration?: { readonly src: string; readonly width: number; readonly height: number };
}

/**
 * A given illustration replaces the default as a whole, so it must bring its own width and height;
 * what is left after src becomes the size.
 */
export function EmptyState({
  title,
  text,
  illustration: { src, ...size } = { src: nothingHere, width: 120, height: 120 },
}: EmptyStateProps) {
  return <StateMessage illustration={src} illustrationSize={size} title={title} text={text} />;
}

export function LoadFailedState(props: Pick<StateMessageProps, 'title' | 'text' | 'action'>) {
  return <StateMessage illustration={notLoaded} {...props} />;
}
