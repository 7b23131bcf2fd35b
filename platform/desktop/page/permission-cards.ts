import { packValue } from '../../../common/clone.ts';
import { BINDING, CARDS, CARDS_CHANNEL, type CardPress, type ChannelMessage, type DrawnCard, type DrawnCards } from './protocol.ts';

/** Cards over places of a page that the application leaves free for them. They can be dragged, and return to their place. */

const scope = globalThis as unknown as Record<string, (value: never) => unknown>;

const STYLE = `
  :host {
    position: fixed;
    inset: 0;
    z-index: 2147483647;
    color: light-dark(#211e1b, #edecef);
    font: 14px/20px "Inter Variable", system-ui, sans-serif;
    pointer-events: none;
    user-select: none;
  }
  section {
    position: absolute;
    box-sizing: border-box;
    display: flex;
    align-items: center;
    gap: 16px;
    padding: 0 18px 0 16px;
    border-radius: 18px;
    background: light-dark(#ffffff, #29292e);
  }
  :host([data-interactive]) section {
    pointer-events: auto;
  }
  img {
    width: 44px;
    height: 44px;
    border-radius: 12px;
    background: light-dark(#efebe7, #37373d);
    pointer-events: none;
  }
  div {
    flex: 1;
    min-width: 0;
  }
  b {
    display: block;
    font-weight: 500;
  }
  div span,
  .granted {
    color: light-dark(#5f5954, #a6a4ab);
    font-size: 13px;
  }
  .granted::before {
    content: "";
    display: inline-block;
    width: 4px;
    height: 9px;
    margin: 0 10px 2px 0;
    border: solid light-dark(#1a763f, #48a165);
    border-width: 0 1.75px 1.75px 0;
    rotate: 45deg;
  }
  button {
    height: 32px;
    padding: 0 14px;
    border: 1px solid light-dark(rgb(33 30 27 / 14%), rgb(255 255 255 / 14%));
    border-radius: 16px;
    background: none;
    color: inherit;
    font: inherit;
  }
`;

/** So far the mouse may move during a click. */
const DRAG_DISTANCE = 8;

function tell(press: CardPress): void {
  const notice: ChannelMessage = { type: 'notice', channel: CARDS_CHANNEL, payload: packValue(press) };
  scope[BINDING]?.(JSON.stringify(notice) as never);
}

const host = document.createElement('zelu-permission-cards');
const root = host.attachShadow({ mode: 'closed' });
const sheet = new CSSStyleSheet();
sheet.replaceSync(STYLE);
root.adoptedStyleSheets = [sheet];
host.style.opacity = '0';

const element = <K extends keyof HTMLElementTagNameMap>(name: K, textContent = '', className = '') =>
  Object.assign(document.createElement(name), { textContent, className });

function draw({ panel, title, detail, actionLabel, grantedLabel, granted, icon, x, y, width, height }: DrawnCard): HTMLElement {
  const card = element('section');
  Object.assign(card.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
  const texts = element('div');
  texts.append(element('b', title), element('span', detail));
  const action = granted ? element('span', grantedLabel, 'granted') : element('button', actionLabel);
  if (!granted) action.onclick = () => tell({ kind: 'action', panel });
  card.append(Object.assign(element('img'), { src: icon, alt: '' }), texts, action);
  letDrag(card, panel);
  return card;
}

/** Puts back the card that is being dragged. */
let drop = () => {};

function letDrag(card: HTMLElement, panel: string): void {
  card.onpointerdown = (start) => {
    if (start.target instanceof HTMLButtonElement) return;
    card.setPointerCapture(start.pointerId);
    let isAway = false;
    card.onpointermove = ({ clientX, clientY }) => {
      const [right, down] = [clientX - start.clientX, clientY - start.clientY];
      if (!isAway && Math.hypot(right, down) < DRAG_DISTANCE) return;
      if (!isAway) tell({ kind: 'undocked', panel });
      isAway = true;
      card.style.translate = `${right}px ${down}px`;
    };
    drop = () => {
      card.onpointermove = null;
      card.style.translate = '';
      if (isAway) tell({ kind: 'docked', panel });
      drop = () => {};
    };
    card.onlostpointercapture = () => drop();
  };
}

let fading: Animation | undefined;

scope[CARDS] = ({ cards, isVisible, isInteractive, fadeMs }: DrawnCards) => {
  drop();
  // Without cards, the old ones fade out.
  if (cards.length > 0) root.replaceChildren(...cards.map(draw));
  if (!host.isConnected) document.documentElement.append(host);
  host.toggleAttribute('data-interactive', isVisible && isInteractive);
  if (fading) fading.onfinish = null;
  fading = host.animate({ opacity: isVisible ? 1 : 0 }, { duration: fadeMs, fill: 'forwards' });
  fading.onfinish = () => cards.length === 0 && host.remove();
};
