import type { HomeArtifact, HomeChart } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { localSize } from '../../../common/i18n/languages.ts';
import { fileIconLabel } from '../../files/file-labels.ts';
import { titleExtension } from '../../ui/files/artwork-kind.ts';
import { isSafeImageSrc } from '../../ui/links/url-safety.ts';
import type { HomeFeedContent, HomeRoutineMetadata } from '../records.ts';
import { forYouMarkdownText } from './plain-text.ts';

/** What a card shows of the file, chart or message that a result has brought. */

export function artifactContent(
  artifact: HomeArtifact,
  count: number,
  { images }: Pick<HomeRoutineMetadata, 'images'>,
): HomeFeedContent | null {
  const { artifact_id: id, kind, title, chart } = artifact;
  const shared = { id, moreTitle: count > 1 ? i18n.t('common.viewAll') : null };
  if (kind === 'chart') {
    const plot = chart && plotOf(chart);
    return plot ? { kind: 'plot', ...shared, ...plot } : null;
  }
  const imageUrl = homeArtifactImageSource(artifact) ?? (kind === 'image' ? homeImageUrl(images.get(id)) : null);
  if (imageUrl) return { kind: 'image', ...shared, title, imageUrl };
  switch (kind) {
    case 'email':
    case 'message': {
      const label = i18n.t(kind === 'email' ? 'forYou.feed.email' : 'forYou.feed.message');
      return { kind: 'email', ...shared, label, recipient: '', subject: title, snippet: forYouMarkdownText(artifact.snippet ?? '') };
    }
    case 'todo':
      return title.trim() ? { kind: 'checklist', ...shared, items: [title] } : null;
    case 'task': {
      if (!title.trim()) return null;
      const isSuggested = artifact.task_status === 'suggested';
      const status = isSuggested ? i18n.t('task.status.sugg') : i18n.t('forYou.feed.task');
      return { kind: 'task', ...shared, status, statusTone: isSuggested ? 'sugg' : 'unknown', time: null, title };
    }
    case 'file':
    case 'link':
    case 'image':
      return { kind: 'file', ...shared, ...describeFile(artifact) };
    default:
      return null;
  }
}

const CHART_TYPES = ['trend', 'bar', 'line'] as const;

/** Charts come from models, which may write anything. */
function plotOf({ chartType, series, labels, title, caption }: HomeChart) {
  const type = CHART_TYPES.find((each) => each === chartType);
  if (!type || !Array.isArray(series) || series.length === 0 || !series.every(Number.isFinite)) return undefined;
  const texts = Array.isArray(labels) ? labels.filter((label) => typeof label === 'string') : [];
  return { chartType: type, series, labels: texts, title: title ?? null, caption: caption ?? null };
}

function describeFile({ title, mime_type, size_bytes }: HomeArtifact) {
  const typeLabel = homeArtifactFormat(title, mime_type);
  const size = homeFileSize(size_bytes, i18n.language) ?? '';
  return {
    name: homeArtifactName(title, typeLabel),
    typeLabel,
    metadata: [typeLabel, size].filter(Boolean),
  };
}

// Pictures

/** How a routine is known: by its picture, or by its glyph. What there isn't is left out. */
export function routineFace(address: string | null | undefined, icon: string | undefined): { icon?: string; imageUrl?: string } {
  const imageUrl = homeImageUrl(address);
  return { ...(icon && { icon }), ...(imageUrl && { imageUrl }) };
}

/** An address of outside origin, where a picture may be loaded from it. */
export const homeImageUrl = (address: string | null | undefined): string | null => {
  const trimmed = address?.trim() ?? '';
  return isSafeImageSrc(trimmed) ? trimmed : null;
};

const mediaType = (mimeType = ''): string => mimeType.replace(/;.*/s, '').trim().toLowerCase();

export function homeArtifactImageSource({ kind, mime_type, thumbnail, target }: HomeArtifact): string | null {
  if (kind !== 'image' && !(kind === 'file' && mediaType(mime_type).startsWith('image/'))) return null;
  const stored = target.kind === 'resource' && target.resource_id ? `/agent/resource/${encodeURIComponent(target.resource_id)}` : null;
  return homeImageUrl(thumbnail) ?? stored;
}

// Files

/** Such as "PDF"; empty where neither the name nor the media type tells. */
export function homeArtifactFormat(title: string, mimeType?: string): string {
  const type = mediaType(mimeType);
  const [, plainName = ''] = /^\w+\/(?:x-)?([a-z\d]{1,8})$/.exec(type) ?? [];
  return fileIconLabel(title, '', '', type) || plainName.toUpperCase();
}

/** The title, without the extension that the format tells already. */
export function homeArtifactName(title: string, format: string): string {
  const trimmed = title.trim();
  const extension = titleExtension(trimmed);
  const name = extension && extension.toUpperCase() === format ? trimmed.slice(0, -extension.length - 1) : trimmed;
  return name || trimmed;
}

const UNITS = ['KB', 'MB', 'GB', 'TB'] as const;

export function homeFileSize(bytes: number | undefined, locale: string): string | null {
  if (bytes === undefined || !Number.isFinite(bytes) || bytes < 0) return null;
  if (bytes < 1024) return localSize(`${Math.trunc(bytes)} B`, locale);
  let value = bytes / 1024;
  let unit = 0;
  // What would read "1024 KB" is 1 MB.
  while (unit < UNITS.length - 1 && Math.round(value * 10) >= 10_240) {
    value /= 1024;
    unit++;
  }
  const tenths = Math.round(value * 10);
  return localSize(`${sizeFormatter(locale).format(tenths < 1000 ? tenths / 10 : Math.round(value))} ${UNITS[unit]}`, locale);
}

const formatters = new Map<string, Intl.NumberFormat>();

/** Making a formatter takes far longer than using it. */
function sizeFormatter(locale: string): Intl.NumberFormat {
  const formatter = formatters.get(locale) ?? new Intl.NumberFormat(locale, { maximumFractionDigits: 1, useGrouping: false });
  formatters.set(locale, formatter);
  return formatter;
}
