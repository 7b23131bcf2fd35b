import type { ComponentType } from 'react';
import { loadMarkdownRenderer } from '../../content/markdown/markdown.tsx';
import type { WorkspaceRouteId } from '../../workspace/navigation/targets.ts';
import type { WorkspacePageProps } from '../../workspace/page-props.ts';
import { onDemand } from '../../workspace/page-state/on-demand.tsx';

export type WorkspacePages = Readonly<Partial<Record<WorkspaceRouteId, ComponentType<WorkspacePageProps>>>>;

/** With what the workspace opens. */
export const HomePage = onDemand<WorkspacePageProps>(async () => (await import('../../home/home-route.tsx')).HomeFeedRoute);

const RecapListPage = onDemand<WorkspacePageProps>(
  async () => (await import('../../recaps/page/recap-list-route.tsx')).ListeningRecapListRoute,
);

/** The page of each route: one line for every page. The workspace says of all other routes that they are still to come. */
export const workspacePages: WorkspacePages = {
  'for-you': HomePage,
  // Without the renderer, answers and what came of a task would first show as raw Markdown.
  chat: onDemand(async () => (await Promise.all([import('../../chat/page/chat-page.tsx'), loadMarkdownRenderer()]))[0].ChatPageRoute),
  capture: onDemand(async () => (await import('../../captures/capture-page.tsx')).CapturePage),
  sidekick: onDemand(async () => (await import('../../routines/directory/sidekick-route.tsx')).SidekickRoute),
  task: onDemand(async () => (await Promise.all([import('../../tasks/detail/task-route.tsx'), loadMarkdownRenderer()]))[0].TaskPage),
  recap: onDemand(async () => (await import('../../recaps/page/recap-page.tsx')).RecapPage),
  insight: onDemand(
    async () => (await Promise.all([import('../../insights/detail/insight-route.tsx'), loadMarkdownRenderer()]))[0].InsightPage,
  ),
  'insight-list': onDemand(
    async () => (await Promise.all([import('../../insights/list/insight-list-route.tsx'), loadMarkdownRenderer()]))[0].InsightListRoute,
  ),
  memory: onDemand(async () => (await import('../../memory/memory-route.tsx')).MemoryRoute),
  'memory.listening-recap': RecapListPage,
  'recap-list': RecapListPage,
  'memory.file': onDemand(
    async () => (await Promise.all([import('../../files/page/file-route.tsx'), loadMarkdownRenderer()]))[0].FileRoute,
  ),
  'memory.topic': onDemand(
    async () => (await Promise.all([import('../../memory/topics/topic-route.tsx'), loadMarkdownRenderer()]))[0].TopicRoute,
  ),
  'memory.about-you': onDemand(async () => (await import('../../memory/about-you/about-you-route.tsx')).AboutYouDocumentRoute),
  'memory.people': onDemand(async () => (await import('../../people/list/people-route.tsx')).PeopleDocumentRoute),
  'memory.skill': onDemand(async () => (await import('../../skills/skill-route.tsx')).SkillRoute),
  'my-todos': onDemand(async () => (await import('../../todos/page/my-todos-route.tsx')).MyTodosRoute),
  resource: onDemand(async () => (await import('../../files/page/resource-page.tsx')).ResourcePage),
};
