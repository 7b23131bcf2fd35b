import type { Reply } from '../../chat/reply.ts';
import { isAsking } from '../../language/language.ts';
import { holds } from '../../language/phrases.ts';
import { describeDay } from '../../language/wall-clock.ts';
import { listed } from '../../language/wording.ts';
import { inQuotes } from '../../language/write-markdown.ts';
import type { OwnSkill } from '../../skills/skills.ts';
import { skillLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { chosenSkill, discussedSkill, withoutCommand } from '../skills.ts';
import { readSkillChange } from './read-skill-change.ts';

/** Uses the skill that a message was written for, and answers messages about a skill: how it works, and how it is to work. */

const DELETED = 'You’ve deleted this skill, so I can’t do this any more.';

/** "What does it do?", "How do I use this skill?" */
const ASKS_FOR_SKILL = holds('it, its, this, that, skill, command');

const waysOf = ({ describe, settings }: OwnSkill): string =>
  describe(settings)
    .map((way) => `- ${way}`)
    .join('\n');

/** Answers false where the message is for no skill. */
export async function runSkill(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { question, account, text } = request;
  const chosen = chosenSkill(question.message.refer);
  if (!chosen) return false;
  const skill = sources.skills.find(account, chosen.id);
  if (!skill) await reply.write(DELETED);
  else if (!skill.isActive) await reply.write(`${skillLink(skill)} is paused. Enable it on its page, and I’ll do this.`);
  else {
    sources.skills.noteUse(account, skill.id, question.message.createAt);
    await skill.carryOut({ ...request, text: withoutCommand(text, skill) }, sources, reply, skill.settings);
  }
  return true;
}

/** Answers false where the message isn't about a skill. */
export async function discussSkill(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { question, account } = request;
  const { refer } = question.message;
  const discussed = discussedSkill(refer);
  if (!discussed) return false;
  const isEdit = Boolean(refer?.skillEditId);
  const skill = sources.skills.find(account, discussed.id);
  const deleted = isEdit ? DELETED : undefined;
  const said = skill ? (changeSkill(skill, isEdit, request, sources) ?? describeSkill(skill, request)) : deleted;
  if (said === undefined) return false;
  await reply.write(said);
  return true;
}

/** Who only asks about the skill changes it by a plain wish, and by nothing that is half understood. */
function changeSkill(skill: OwnSkill, isEdit: boolean, { account, text }: Request, { skills }: Sources): string | undefined {
  const places = skill.searches.map(({ name }) => name);
  const { change, unread } = readSkillChange(text, skill.title, skill.settings, places);
  const isWish = Object.keys(change).length > 0;
  if (!isEdit && (!isWish || unread.length > 0 || isAsking(text))) return undefined;
  if (!isWish) return `I can’t do that. Of ${skillLink(skill)} I can change ${changeable(skill)}.`;
  skills.change(account, skill.id, change);
  const missed = unread.length > 0 ? [`I don’t know how to do this: ${listed(unread.map(inQuotes))}.`] : [];
  return [describeChanged(skills.find(account, skill.id) ?? skill), ...missed].join('\n\n');
}

function describeSkill(skill: OwnSkill, { text, now, timeZone }: Request): string | undefined {
  if (!ASKS_FOR_SKILL.test(text)) return undefined;
  const used = skill.usedAt === null ? [] : [`You last used it on ${describeDay(skill.usedAt, now, timeZone)}.`];
  const use = `Write ${skill.command} in a message to use it, such as “${skill.command} ${skill.examples[0]}”.`;
  return [`${skillLink(skill)}:`, waysOf(skill), [use, ...used].join(' ')].join('\n\n');
}

const describeChanged = (skill: OwnSkill): string =>
  [`From now on, ${skillLink(skill)} works like this:`, waysOf(skill), ...(skill.isActive ? [] : ['It is paused.'])].join('\n\n');

const changeable = ({ searches }: OwnSkill): string =>
  searches.length > 0
    ? 'where it looks, how much it shows, its name, and whether it is on. Tell me for example “Only look in files, at most five.”'
    : 'how much it takes at once, its name, and whether it is on. Tell me for example “At most five lines.”';
