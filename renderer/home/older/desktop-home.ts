import type { DesktopHome, DesktopHomeOutput } from '../../../common/desktop-home.ts';
import type { HomeInsight } from '../../insights/home-insight.ts';
import { insightIconName, insightTypeLabel } from '../../insights/insight-types.ts';
import { mapBackendStatus, type TaskStatus } from '../../tasks/task-status.ts';
import { isSafeImageSrc } from '../../ui/links/url-safety.ts';
import { formatRelativeTime } from '../../ui/relative-time.ts';
import { forYouMarkdownText } from '../feed/plain-text.ts';

/** What home without the feed shows of the server's answer. */

export interface RecentTask {
  readonly id: string;
  readonly title: string;
  readonly status: TaskStatus;
  readonly timeLabel: string;
}

export interface RoutineOutput {
  readonly kind: 'output';
  readonly id: string;
  readonly title: string;
  readonly summary: string;
  readonly timeLabel: string;
  readonly outputDate: string;
  /** What has a page of its own: one of these at most. */
  readonly taskId?: string;
  readonly resourceId?: string;
}

export interface RoutineUpdate {
  readonly id: string;
  readonly name: string;
  /** A glyph's name. */
  readonly icon: string;
  readonly iconUrl?: string | undefined;
  /** With those that aren't listed. */
  readonly totalCount: number;
  readonly items: readonly RoutineOutput[];
}

export const mapDesktopTasks = (answer: DesktopHome | undefined, locale: string, nowMs: number): readonly RecentTask[] =>
  (answer?.tasks.items ?? [])
    .filter(({ id, title }) => id.trim() && title.trim())
    .map(({ id, title, kind, task }) => ({
      ...{ id, title },
      status: mapBackendStatus(task.status || (kind === 'completed' ? 'done' : kind)),
      timeLabel: formatRelativeTime(task.finished_at ?? task.triggered_at ?? 0, locale, nowMs),
    }));

export const mapDesktopRoutines = (answer: DesktopHome | undefined, locale: string, nowMs: number): readonly RoutineUpdate[] =>
  (answer?.routine_updates.groups ?? [])
    .filter(({ id, outputs }) => id.trim() && outputs.length > 0)
    .map(({ id, name = '', icon = '', icon_url: iconUrl, outputs, more_count = 0 }) => ({
      ...{ id, name, icon, iconUrl },
      totalCount: outputs.length + Math.max(0, more_count),
      items: outputs.map((output) => mapOutput(output, locale, nowMs)),
    }));

function mapOutput(output: DesktopHomeOutput, locale: string, nowMs: number): RoutineOutput {
  const { output_id, title, markdown = '', created_at, output_date, type, id } = output;
  const entityId = id?.trim();
  return {
    ...{ kind: 'output', id: output_id, title, summary: forYouMarkdownText(markdown), outputDate: output_date },
    timeLabel: formatRelativeTime(created_at, locale, nowMs),
    ...(entityId && type === 'task' && { taskId: entityId }),
    ...(entityId && (type === 'artifact' || type === 'artifact_edit') && { resourceId: entityId }),
  };
}

export const mapDesktopInsights = (answer: DesktopHome | undefined): readonly HomeInsight[] =>
  (answer?.insights.items ?? [])
    .filter(({ insight_id, title }) => insight_id.trim() && title.trim())
    .map(({ insight_id: id, insight_type: type, title, summary, is_read: isRead, thumbnail_url: thumbnailUrl }) => ({
      ...{ id, type, title, body: summary, summary, isRead, tags: [] },
      label: insightTypeLabel(type, type),
      icon: insightIconName(type),
      ...(thumbnailUrl && isSafeImageSrc(thumbnailUrl) && { thumbnailUrl }),
    }));
