import { createLogger } from '../../common/logger.ts';
import type { AuthUserInfo } from '../../common/sign-in.ts';

/** Product analytics of the pages. Nothing is sent anywhere yet; exceptions show in the page's log. */

const logger = createLogger('analytics');

export const ANALYTICS_EVENTS = {
  AUTH_BOOTSTRAP_COMPLETED: 'auth_bootstrap_completed',
  CHAT_PANEL_OPENED: 'chat_panel_opened',
  USER_LOGGED_OUT: 'user_logged_out',
  MESSAGE_SENT: 'message_sent',
  CHAT_RETRY_STARTED: 'chat_retry_started',
  AGENT_RESPONSE_RECEIVED: 'agent_response_received',
  AGENT_RESPONSE_COMPLETED: 'agent_response_completed',
  ZELU_OUTPUT_COPIED: 'zelu_output_copied',
  ZELU_CARD_FEEDBACK_CLICKED: 'zelu_card_feedback_clicked',
  TASK_STATUS_CHANGED: 'task_status_changed',
  TASK_COMPLETED: 'task_completed',
  TASK_DETAIL_OPENED: 'task_detail_opened',
  TASK_SOURCE_OPENED: 'task_source_opened',
  TASK_CTA_CLICKED: 'task_cta_clicked',
  TASK_SUGGESTION_DISMISSED: 'task_suggestion_dismissed',
  TASK_DELETED: 'task_deleted',
  TASK_FOLLOWUP_ADOPTED: 'task_followup_adopted',
  TASK_ASK_ZELU: 'task_ask_zelu',
  SHEET_DECISION_SHOWN: 'sheet_decision_shown',
  SHEET_DECISION_RESOLVED: 'sheet_decision_resolved',
  LISTENING_RECAP_ACTION: 'listening_recap_action',
  TOPIC_BLOCK_SHOWN: 'topic_block_shown',
  TOPIC_BLOCK_OPENED: 'topic_block_opened',
  LISTENING_RECAP_GENERATED: 'listening_recap_generated',
  LISTENING_RECAP_SHARED: 'listening_recap_shared',
  LISTENING_RECAP_VIEWED: 'listening_recap_viewed',
  LISTENING_RECAP_CARD_VIEWED: 'listening_recap_card_viewed',
  LISTENING_TRANSCRIPT_TOGGLED: 'listening_transcript_toggled',
  LISTENING_ITEM_SHOWN: 'listening_item_shown',
  ROUTINE_OPENED: 'routine_opened',
  FOR_YOU_FEED_VIEWED: 'for_you_feed_viewed',
  FOR_YOU_ITEM_IMPRESSION: 'for_you_item_impression',
  FOR_YOU_ITEM_OPENED: 'for_you_item_opened',
  FOR_YOU_VIEW_ALL_OPENED: 'for_you_view_all_opened',
  TASK_SUGGESTION_IMPRESSION: 'task_suggestion_impression',
  ROUTINE_OUTPUT_IMPRESSION: 'routine_output_impression',
  ROUTINE_OUTPUT_OPENED: 'routine_output_opened',
  MEETING_PREP_OPENED: 'meeting_prep_opened',
  PREP_DOCUMENT_VIEWED: 'prep_document_viewed',
  INSIGHT_IMPRESSION: 'insight_impression',
  INSIGHT_VIEWED: 'insight_viewed',
  INSIGHT_DETAIL_EXITED: 'insight_detail_exited',
  INSIGHT_SOURCE_OPENED: 'insight_source_opened',
  INSIGHT_ACTION: 'insight_action',
  INSIGHT_ASK_ZELU: 'insight_ask_zelu',
  INSIGHT_SHARE_RESULT: 'insight_share_result',
  INSIGHT_FEEDBACK: 'insight_feedback',
  MEMORY_DIRECTORY_OPENED: 'memory_directory_opened',
  MEMORY_TOPIC_OPENED: 'memory_topic_opened',
  MEMORY_TOPIC_SOURCE_OPENED: 'memory_topic_source_opened',
  MEMORY_TOPIC_EDITED: 'memory_topic_edited',
  MEMORY_FILE_OPENED: 'memory_file_opened',
  MEMORY_FILE_DELETED: 'memory_file_deleted',
  MEMORY_FILE_EDIT_REQUESTED: 'memory_file_edit_requested',
  MEMORY_SKILL_OPENED: 'memory_skill_opened',
  MEMORY_SKILL_USED: 'memory_skill_used',
  ABOUT_YOU_SECTION_TOGGLED: 'memory_about_you_section_toggled',
  USER_ACTIVE: 'user_active',
  DICTIONARY_SEARCHED: 'dictionary_searched',
  DICTIONARY_TERM_SAVED: 'dictionary_term_saved',
  DICTIONARY_TERM_DELETED: 'dictionary_term_deleted',
  DICTIONARY_IMPORTED: 'dictionary_imported',
  DICTIONARY_EXPORTED: 'dictionary_exported',
  ACCOUNT_NAME_CHANGED: 'account_name_changed',
  LANGUAGE_CHANGED: 'language_changed',
  NOTIFICATION_RECAP_TOGGLED: 'notification_recap_toggled',
  DEVICE_LOGGED_OUT: 'device_logged_out',
  CAPTURE_CREATED: 'capture_created',
  QUICK_CAPTURE_OPENED: 'quick_capture_opened',
  QUICK_CAPTURE_DISMISSED: 'quick_capture_dismissed',
  QUICK_CAPTURE_ENTRY_SELECTED: 'quick_capture_entry_selected',
  RECORDING_STARTED: 'recording_started',
  RECORDING_STOPPED: 'recording_stopped',
  ONBOARDING_STEP_SHOWN: 'onboarding_step_shown',
  ONBOARDING_STEP_RESULT: 'onboarding_step_result',
  ONBOARDING_COMPLETED: 'onboarding_completed',
  ONBOARDING_PERMISSIONS_SHOWN: 'onboarding_permissions_shown',
  ONBOARDING_PERMISSION_GUIDE_STARTED: 'onboarding_permission_guide_started',
  ONBOARDING_PERMISSION_GRANTED: 'onboarding_permission_granted',
  ONBOARDING_PERMISSION_GUIDE_RESULT: 'onboarding_permission_guide_result',
  ONBOARDING_PERMISSIONS_COMPLETED: 'onboarding_permissions_completed',
} as const;

type EventName = (typeof ANALYTICS_EVENTS)[keyof typeof ANALYTICS_EVENTS];
/** Absent ones aren't sent. */
type Properties = Readonly<Record<string, string | number | boolean | null | undefined>>;

export function trackEvent(_name: EventName, _properties: Properties): void {}

/** For each place of the workspace that the user comes to, by its URL. */
export function trackPageView(_url: string): void {}

export function captureRendererException(error: unknown, properties: Properties): void {
  logger.error('An exception was caught:', error, properties);
}

/** Answers whether later events are tied to the user. */
export function identifyAnalyticsUser(_user: AuthUserInfo): boolean {
  return false;
}

export function resetAnalyticsIdentity(): void {}
