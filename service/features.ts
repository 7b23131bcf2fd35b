import { accounts } from './accounts/api.ts';
import { reports } from './analytics/reports.ts';
import { calendar } from './calendar/api.ts';
import { deviceCalendars } from './calendar/devices.ts';
import { chat } from './chat/api.ts';
import { cardForms } from './chat/card-forms.ts';
import { chatDetail } from './chat/detail.ts';
import { feedback } from './chat/feedback.ts';
import { connectors } from './connectors/api.ts';
import type { ServiceContext } from './context.ts';
import { core } from './core.ts';
import { dictation } from './dictation/dictation.ts';
import { dictionary } from './dictionary/api.ts';
import { ownNames } from './dictionary/own-names.ts';
import { speakerNames } from './dictionary/speaker-names.ts';
import { events } from './events/api.ts';
import { push } from './events/push.ts';
import { files } from './files/api.ts';
import { memoryFiles } from './files/memory-files.ts';
import { home } from './home/api.ts';
import { insights } from './insights/api.ts';
import { listening } from './listening/api.ts';
import { listeningArtifact } from './listening/artifact.ts';
import { agentReleases } from './local-agent/releases.ts';
import { aboutYou } from './memory/about-you-api.ts';
import { memory } from './memory/api.ts';
import { memoryImport } from './memory/import/api.ts';
import { onboarding } from './onboarding/api.ts';
import { outsideAgents } from './outside-agents/api.ts';
import { people } from './people/api.ts';
import { personDocuments } from './people/person-documents-api.ts';
import { recaps } from './recaps/api.ts';
import { finishedSessions } from './recaps/finished-sessions.ts';
import { recapNotifications } from './recaps/notifications.ts';
import { routines } from './routines/api.ts';
import { sessionResults } from './routines/session-results.ts';
import { routineSharing } from './routines/share.ts';
import { todoRoutine } from './routines/todo-routine.ts';
import { routineWork } from './routines/work.ts';
import { sharing } from './sharing/api.ts';
import { skills } from './skills/api.ts';
import { supportReports } from './support/reports.ts';
import { tasks } from './tasks/api.ts';
import { timeline } from './timeline/api.ts';
import { captureDetail } from './timeline/capture-detail.ts';
import { todos } from './todos/api.ts';
import { tone } from './tone/api.ts';
import { updates } from './updates/feed.ts';
import { webSite } from './web-site.ts';

/**
 * All features, in the order in which they are set up. Each adds its HTTP paths and its native methods, and begins what runs by itself.
 * They are written as an object, which can't have one of them twice.
 */
export const features: readonly ((context: ServiceContext) => void)[] = Object.values({
  core,
  accounts,
  events,
  push,
  dictionary,
  ownNames,
  speakerNames,
  files,
  memoryFiles,
  todos,
  tasks,
  routines,
  routineWork,
  todoRoutine,
  sessionResults,
  routineSharing,
  skills,
  chat,
  chatDetail,
  feedback,
  supportReports,
  reports,
  cardForms,
  listening,
  dictation,
  listeningArtifact,
  timeline,
  captureDetail,
  recaps,
  recapNotifications,
  memory,
  memoryImport,
  sharing,
  finishedSessions,
  insights,
  home,
  people,
  personDocuments,
  onboarding,
  aboutYou,
  connectors,
  calendar,
  deviceCalendars,
  outsideAgents,
  tone,
  updates,
  agentReleases,
  webSite,
});
