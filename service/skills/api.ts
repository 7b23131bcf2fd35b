import { object } from 'valibot';
import { SKILLS } from '../assistant/skills.ts';
import type { ServiceContext } from '../context.ts';
import { optionalInteger } from '../input.ts';

/** Lists the skills that a message can name. */
export function skills({ agent, control }: ServiceContext): void {
  agent.on('POST /agent/memory-skills-list', object({ limit: optionalInteger }), ({ body: { limit = SKILLS.length } }) => {
    const paused = control.get<readonly string[]>('pausedSkills') ?? [];
    const items = SKILLS.slice(0, Math.max(0, limit)).map(({ id, command, title, summary, icon }) => {
      const isPaused = paused.includes(id);
      return {
        skill_id: id,
        slash_command: command,
        title,
        summary,
        icon,
        activation_status: isPaused ? 'paused' : 'active',
        actions: { use: !isPaused, edit: false, pause: false, resume: false, delete: false },
      };
    });
    return { items };
  });
}
