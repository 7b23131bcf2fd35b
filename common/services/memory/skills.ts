import { bool, int64, message, type Of, optional, plain, repeated, string } from '../../messages.ts';

/** The assistant's skills. Whatever sorts them, such as a status or a source, is a text in the words of the agent server. */

export const MemoryDataMemorySkillsListRequest = message('MemoryDataMemorySkillsListRequest', {
  query: optional(1, string),
  statuses: repeated(2, string),
  sources: repeated(3, string),
  maturities: repeated(4, string),
  sortBy: optional(5, string),
  sortOrder: optional(6, string),
  limit: optional(7, int64),
});
export type MemoryDataMemorySkillsListRequest = Of<typeof MemoryDataMemorySkillsListRequest>;

/** What can be done with a skill at present. */
export const MemoryDataSkillActions = message('MemoryDataSkillActions', {
  use: plain(1, bool),
  edit: plain(2, bool),
  pause: plain(3, bool),
  resume: plain(4, bool),
  delete: plain(5, bool),
});
export type MemoryDataSkillActions = Of<typeof MemoryDataSkillActions>;

export const MemoryDataSkillCard = message('MemoryDataSkillCard', {
  skillId: plain(1, string),
  title: plain(2, string),
  summary: optional(3, string),
  icon: optional(4, string),
  iconUrl: optional(5, string),
  maturity: optional(6, string),
  activationStatus: optional(7, string),
  skillSource: optional(8, string),
  originType: optional(9, string),
  sourceLabel: optional(10, string),
  isNew: optional(11, bool),
  hasUnreadDot: optional(12, bool),
  slashCommand: optional(13, string),
  updatedAt: optional(14, int64),
  /** In seconds. */
  createdAt: optional(15, int64),
  viewedAt: optional(16, int64),
  lastUsedAt: optional(17, int64),
  actions: optional(18, MemoryDataSkillActions),
});
export type MemoryDataSkillCard = Of<typeof MemoryDataSkillCard>;

/** Fields that end in "Json" carry JSON texts, which nobody reads on the way. */
export const MemoryDataMemorySkillsList = message('MemoryDataMemorySkillsList', {
  items: repeated(1, MemoryDataSkillCard),
  groupsJson: repeated(2, string),
  filtersJson: plain(3, string),
  sortJson: plain(4, string),
});
export type MemoryDataMemorySkillsList = Of<typeof MemoryDataMemorySkillsList>;

export const MemoryDataMemorySkillsDetailRequest = message('MemoryDataMemorySkillsDetailRequest', { skillId: plain(1, string) });
export type MemoryDataMemorySkillsDetailRequest = Of<typeof MemoryDataMemorySkillsDetailRequest>;

export const MemoryDataMemorySkillsDetailContentPreview = message('MemoryDataMemorySkillsDetailContentPreview', {
  format: plain(1, string),
  content: plain(2, string),
});
export type MemoryDataMemorySkillsDetailContentPreview = Of<typeof MemoryDataMemorySkillsDetailContentPreview>;

export const MemoryDataMemorySkillsDetailSections = message('MemoryDataMemorySkillsDetailSections', {
  description: optional(1, string),
  capability: repeated(2, string),
  exampleUseCases: repeated(3, string),
  contentPreview: optional(4, MemoryDataMemorySkillsDetailContentPreview),
});
export type MemoryDataMemorySkillsDetailSections = Of<typeof MemoryDataMemorySkillsDetailSections>;

export const MemoryDataMemorySkillsDetail = message('MemoryDataMemorySkillsDetail', {
  skill: optional(1, MemoryDataSkillCard),
  sections: optional(2, MemoryDataMemorySkillsDetailSections),
});
export type MemoryDataMemorySkillsDetail = Of<typeof MemoryDataMemorySkillsDetail>;

export const MemoryDataMemorySkillsActionRequest = message('MemoryDataMemorySkillsActionRequest', {
  skillId: plain(1, string),
  action: plain(2, string),
  content: optional(3, string),
  clientContextJson: optional(4, string),
  /** The user was asked. */
  confirmed: optional(5, bool),
});
export type MemoryDataMemorySkillsActionRequest = Of<typeof MemoryDataMemorySkillsActionRequest>;

export const MemoryDataMemorySkillsActionResult = message('MemoryDataMemorySkillsActionResult', {
  action: plain(1, string),
  message: plain(2, string),
  slashCommand: optional(3, string),
});
export type MemoryDataMemorySkillsActionResult = Of<typeof MemoryDataMemorySkillsActionResult>;

/** What an action changes of a skill. */
export const MemoryDataMemorySkillsActionSkill = message('MemoryDataMemorySkillsActionSkill', {
  skillId: plain(1, string),
  activationStatus: optional(2, string),
  actions: optional(3, MemoryDataSkillActions),
});
export type MemoryDataMemorySkillsActionSkill = Of<typeof MemoryDataMemorySkillsActionSkill>;

export const MemoryDataMemorySkillsAction = message('MemoryDataMemorySkillsAction', {
  result: optional(1, MemoryDataMemorySkillsActionResult),
  skill: optional(2, MemoryDataMemorySkillsActionSkill),
});
export type MemoryDataMemorySkillsAction = Of<typeof MemoryDataMemorySkillsAction>;
