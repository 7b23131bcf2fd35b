import type { CardFormValues } from '../../content/cards/card-context.ts';
import type { LocalCard } from '../../content/cards/model/local-card.ts';
import type { PreviewRow } from '../task-card-readers.ts';
import type { TaskStatus } from '../task-status.ts';

/** A task as the pages draw it: every text is finished, in the user's language. */
export interface TaskItem {
  readonly id: string;
  readonly status: TaskStatus;
  readonly topic: string;
  readonly topicId?: string;
  /** Of the last change. */
  readonly time: string;
  /** For lists and cards. */
  readonly headline: string;
  readonly preview?: TaskPreview;
  readonly attachments: readonly TaskAttachment[];
  /** For its own page. */
  readonly detailTitle: string;
  readonly detail?: TaskItemDetail;
  readonly source: { readonly topicId?: string };
}

/** What stands below the title of a task's page. */
export interface TaskItemDetail {
  readonly email?: TaskEmailDetail;
  readonly meta: string;
  /** What came of the task, as Markdown. */
  readonly summaryText?: string;
  readonly detailCard?: LocalCard;
  readonly agentOutputs: readonly AgentOutputRow[];
  readonly extractedContext?: string;
  readonly followUps: readonly FollowUpEntry[];
  readonly activity: readonly ActivityRow[];
  /** What the task has made. */
  readonly references: readonly ReferenceRow[];
  /** What the task is about. */
  readonly sources: readonly ReferenceRow[];
  readonly actions: readonly TaskDetailAction[];
}

export type TaskPreview =
  | ({ readonly type: 'email' } & TaskEmailDetail)
  | { readonly type: 'kv'; readonly rows: readonly PreviewRow[]; readonly note?: string }
  | { readonly type: 'place'; readonly name: string; readonly meta: string; readonly tag?: string };

export interface TaskEmailDetail {
  readonly rows: readonly PreviewRow[];
  /** Markdown; may be empty. */
  readonly body: string;
}

export interface TaskAttachment {
  readonly name: string;
  readonly resourceId: string;
  readonly kind: 'pdf' | 'sheet' | 'slides' | 'image' | 'text';
}

/** A step of the task's history. */
export interface ActivityRow {
  readonly tone: TaskStatus;
  /** Markdown. */
  readonly title: string;
  readonly detail?: string;
  readonly time: string;
}

export interface AgentOutputRow {
  readonly id: string;
  readonly kind: string;
  readonly text: string;
  readonly time: string;
  readonly at: number;
}

/** A file that the task has made, or something that it is about. */
export interface ReferenceRow {
  readonly icon: 'file-text' | 'target';
  readonly title: string;
  readonly meta?: string;
  readonly url?: string;
  readonly resType?: string;
  readonly isImage?: boolean;
  /** Without one, the row opens nothing. */
  readonly target?: ReferenceTarget;
}

export interface ReferenceTarget {
  readonly kind: 'task' | 'topic' | 'file' | 'people' | 'skill' | 'about-you' | 'resource';
  readonly id: string;
}

/** What may be done next. Once it has been taken up, it is a task. */
export interface FollowUpEntry {
  readonly id: string;
  readonly title: string;
  readonly status: 'suggested' | 'created';
  /** Empty when there is none. */
  readonly createdTaskId: string;
  readonly action?: string;
}

export interface TaskDetailAction {
  readonly label: string;
  /** A verb such as "accept", or a link. */
  readonly action: string;
  readonly kind: 'primary' | 'ghost';
  readonly form?: CardFormValues;
}

/** What can be done on a task's page. What is missing isn't offered. */
export interface TaskControls {
  readonly busyTaskIds?: ReadonlySet<string>;
  readonly busyFollowUpIds?: ReadonlySet<string>;
  readonly onAction?: (task: TaskItem, action: TaskDetailAction) => void;
  readonly onDelete?: (task: TaskItem) => void;
  readonly onFollowUp?: (task: TaskItem, followUp: FollowUpEntry) => void;
  readonly onOpenReference?: (target: ReferenceTarget) => void;
  /** Asks the assistant about the task. */
  readonly onEditTask?: (task: TaskItem) => void;
}
