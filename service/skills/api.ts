import * as v from 'valibot';
import { wordGap } from '../../common/i18n/languages.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { optionalBoolean, optionalInteger, requiredText } from '../input.ts';
import { plain } from '../language/write-markdown.ts';
import type { OwnSkill } from './skills.ts';

const ActionRequest = v.object({
  skill_id: requiredText,
  action: v.picklist(['use', 'pause', 'resume', 'delete'], '"%s" is no action'),
  confirmed: optionalBoolean,
});

const stateOf = ({ id, isActive }: OwnSkill) => ({
  skill_id: id,
  activation_status: isActive ? 'active' : 'paused',
  actions: { use: isActive, edit: true, pause: isActive, resume: !isActive, delete: true },
});

const toCard = (skill: OwnSkill, created_at: number) => ({
  ...stateOf(skill),
  slash_command: skill.command,
  title: skill.title,
  summary: skill.summary,
  icon: skill.icon,
  skill_source: 'builtin',
  created_at,
  ...(skill.updatedAt !== null && { updated_at: skill.updatedAt }),
  ...(skill.usedAt !== null && { last_used_at: skill.usedAt }),
});

const asSentence = (text: string): string => `${text}${wordGap(spokenLanguage()) ? '.' : '。'}`;

/** All that is set for a skill, as a text. */
function writeSkill({ title, summary, command, examples, settings, describe }: OwnSkill): string {
  const ways = describe(settings).map((way) => `- ${way}`);
  const uses = examples.map((example) => `- \`${command} ${example}\``);
  return [`# ${plain(title)}`, asSentence(summary), '## How it works', ways.join('\n'), '## Examples', uses.join('\n')].join('\n\n');
}

/** The skills that a message can name, and what the user does with them. */
export function skills({ agent, identity, skills }: ServiceContext): void {
  const require = (account: number, id: string): OwnSkill => {
    const skill = skills.find(account, id);
    if (!skill) throw new ApiFailure(NOT_FOUND, 'This skill is gone.');
    return skill;
  };
  // Every user has them from the beginning.
  const createdAt = (account: number) => identity.accounts.profile(account).create_time ?? 0;

  agent
    .on('POST /agent/memory-skills-list', v.object({ limit: optionalInteger }), ({ account, body: { limit = Infinity } }) => {
      const since = createdAt(account);
      const items = skills.list(account).slice(0, Math.max(0, limit));
      return { items: items.map((skill) => toCard(skill, since)) };
    })
    .on('POST /agent/memory-skills-detail', v.object({ skill_id: requiredText }), ({ account, body }) => {
      const skill = require(account, body.skill_id);
      return {
        skill: toCard(skill, createdAt(account)),
        sections: {
          description: asSentence(skill.summary),
          capability: skill.describe(skill.settings),
          example_use_cases: skill.examples,
          content_preview: { format: 'markdown', content: writeSkill(skill) },
        },
      };
    })
    .on('POST /agent/memory-skills-action', ActionRequest, ({ account, body: { skill_id, action, confirmed } }) => {
      const skill = require(account, skill_id);
      const result = { action, message: '' };
      switch (action) {
        case 'use':
          if (!skill.isActive) throw new ApiFailure(ERROR_INVALID_FIELD, `“${skill.title}” is paused.`);
          return { result: { ...result, slash_command: skill.command }, skill: stateOf(skill) };
        case 'delete':
          if (!confirmed) throw new ApiFailure(ERROR_INVALID_FIELD, 'nobody has confirmed it');
          skills.delete(account, skill_id);
          return { result, skill: { skill_id } };
        default:
          skills.change(account, skill_id, { isActive: action === 'resume' });
          return { result, skill: stateOf(require(account, skill_id)) };
      }
    });
}
