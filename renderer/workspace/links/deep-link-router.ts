import { safeDeepLinkPath } from '../../../common/deep-links.ts';
import { createLogger, type Logger } from '../../../common/logger.ts';
import { type DeepLinkTarget, describeDeepLink, parseDeepLink, type SettingsSection, toOneLine } from '../../ui/links/deep-link.ts';
import { type WorkspaceOpenTarget, workspaceEntityTarget } from '../navigation/targets.ts';

type OpenTarget = (target: WorkspaceOpenTarget) => void;

/** What the shell can do for a link. */
export interface DeepLinkCapabilities {
  /** For links from outside the workspace. */
  readonly openTab: OpenTarget;
  /** For links that the user clicks in a page. */
  readonly openInAppTab: OpenTarget;
  readonly openSettings: (section?: SettingsSection) => void;
  readonly sendChatMessage: (text: string, hiddenText?: string, chatId?: number) => void;
  readonly runTaskAction: (idStr: string, action: string) => void;
  /** Shows a routine that somebody else has shared. */
  readonly openSharedRoutine: (token: string) => void;
  /** Asks whether an agent that signs in may read the memory. */
  readonly openAgentSignIn: (handoff: string) => void;
  readonly runCardAction: (action: Extract<DeepLinkTarget, { kind: 'card-action' }>) => void;
}

export interface DeepLinkResult {
  readonly handled: boolean;
  readonly kind?: DeepLinkTarget['kind'];
  readonly reason?: 'unrecognized' | 'not-wired';
}

/** Turns an application link into an action of the shell. */
export class DeepLinkRouter {
  readonly #capabilities: DeepLinkCapabilities;
  readonly #logger: Logger;

  constructor(capabilities: DeepLinkCapabilities, logger = createLogger('links')) {
    this.#capabilities = capabilities;
    this.#logger = logger;
  }

  handle(url: string, openTab: OpenTarget = this.#capabilities.openTab): DeepLinkResult {
    const target = parseDeepLink(url);
    if (!target) {
      this.#logger.warn('ignored unrecognized deeplink', safeDeepLinkPath(url));
      return { handled: false, reason: 'unrecognized' };
    }
    const { kind } = target;
    this.#logger.info(`handling ${describeDeepLink(target)}`);
    switch (kind) {
      case 'listening-recap':
        openTab({ routeId: 'recap', listeningChatId: target.chatId, ...(target.recapId && { recapId: target.recapId }) });
        break;
      case 'route':
        openTab(target.route);
        break;
      case 'detail':
        openTab(workspaceEntityTarget(target.detail.type, target.detail.id));
        break;
      case 'settings':
        this.#capabilities.openSettings(target.section);
        break;
      case 'message':
        this.#capabilities.sendChatMessage(target.text, target.hiddenText, target.chatId);
        break;
      case 'task-action':
        this.#capabilities.runTaskAction(target.idStr, target.action);
        break;
      case 'card-action':
        this.#capabilities.runCardAction(target);
        break;
      case 'routine-share':
        this.#capabilities.openSharedRoutine(target.token);
        break;
      case 'agent-connect':
        this.#capabilities.openAgentSignIn(target.handoff);
        break;
      case 'action':
        this.#logger.warn(`generic action not wired — no-op: ${toOneLine(target.name)}`, [...target.params.keys()].map(toOneLine));
        return { handled: false, kind, reason: 'not-wired' };
    }
    return { handled: true, kind };
  }
}
