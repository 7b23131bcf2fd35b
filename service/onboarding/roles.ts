/*
 * Offers roles to choose from and turns a role, chosen or typed, into three routines to recommend.
 * A chosen role arrives as its label in some language, so it is first led back to its key and then
 * to the English label, because the patterns that pick routines are English. The ids they yield
 * are filled up from the same table and looked up among the offered templates, which supply the
 * words that the user sees.
 */
import {
  OnboardingProfessionOptions,
  OnboardingRoutineRecommendation,
  OnboardingRoutineRecommendations,
} from '../../common/services/onboarding.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { say, sayInAll } from '../i18n/texts.ts';
import { plain } from '../language/write-markdown.ts';
import { offeredTemplates } from '../routines/templates.ts';

/** What people do, and which routines help them with it. */

const ROLES = {
  company: ['role.productManager', 'role.engineer', 'role.designer', 'role.sales', 'role.marketing', 'role.founder'],
  knowledge: ['role.consultant', 'role.researcher', 'role.teacher', 'role.recruiter', 'role.lawyer', 'role.student'],
} as const;

/**
 * A function, not a constant, since the labels depend on the language spoken during the call.
 */
export const offeredRoles = (): OnboardingProfessionOptions =>
  OnboardingProfessionOptions.create({
    language: spokenLanguage(),
    title: say('role.title'),
    subtitle: say('role.subtitle'),
    allowCustomInput: true,
    groups: (['company', 'knowledge'] as const).map((id) => ({
      id,
      label: say(`role.group.${id}`),
      options: ROLES[id].map((role) => say(role)),
    })),
  });

/** A role that was chosen comes back as it was shown then, in whatever language. What the user wrote stays as it is. */
function inEnglish(role: string): string {
  // Compares with the label in all languages, not just the current one, because the user may have
  // switched since choosing.
  const chosen = Object.values(ROLES)
    .flat()
    .find((key) => sayInAll(key).has(role.trim()));
  // A typed role is matched untranslated, so one that contains none of the English word parts
  // suits no routine here.
  return chosen ? say(chosen, {}, 'en') : role;
}

/** The words of a role that a routine suits, by its template. What most people can use comes first. */
const SUITED: Readonly<Record<string, RegExp>> = {
  'morning-brief': /manage|found|lead|sales|market|consult|recruit|law|chief|head|director|assistant/i,
  'meeting-follow-up': /manage|found|lead|sales|consult|recruit|design|law|engineer|develop|account|coach/i,
  'weekly-review': /engineer|develop|design|research|teach|market|writ|scien|found|student/i,
  'question-keeper': /research|student|teach|engineer|develop|law|journal|scien|doctor|nurse|design/i,
  'due-today': /student|assistant|secretar|office|nurse|freelance|parent|event/i,
  'look-back': /coach|therap|teach|care|social|nurse|doctor|journal/i,
  promises: /sales|account|recruit|assistant|project|event|agen|craft|build/i,
  decisions: /product|chief|head|director|board|architect|project|politic|council/i,
  'open-questions': /product|analy|audit|account|architect|librar|quality/i,
  'before-you-meet': /manage|found|lead|sales|consult|recruit|law|chief|head|director|coach/i,
};

/** By their templates. */
export function routinesSuiting(role: string): string[] {
  const words = inEnglish(role);
  // The order is that of the table, not of how well a role fits. The patterns match parts of words
  // in either case, so "found" also covers "Founder".
  return Object.entries(SUITED).flatMap(([id, suited]) => (suited.test(words) ? id : []));
}

const RECOMMENDED = 3;

/** The routines that suit the role best come first. */
export function recommendRoutines(role: string): OnboardingRoutineRecommendations {
  const suiting = routinesSuiting(role);
  // The set keeps the first place of each id, so the table only fills the gaps. "Librarian" fits
  // open-questions alone and gets open-questions, morning-brief and meeting-follow-up; "Baker"
  // fits none and gets the first three of the table.
  const best = [...new Set([...suiting, ...Object.keys(SUITED)])].slice(0, RECOMMENDED);
  const offered = offeredTemplates();
  return OnboardingRoutineRecommendations.create({
    text: say('onboarding.recommendation', { role: plain(role) }),
    routines: best.flatMap((id) => {
      const template = offered.find(({ templateId }) => templateId === id);
      // An id without an offered template is dropped and not replaced, so fewer than three can
      // come back.
      if (!template) return [];
      const { templateId, name, goal, triggerText, icon, iconUrl } = template;
      return OnboardingRoutineRecommendation.create({
        routineId: templateId,
        title: name,
        goal,
        prompt: goal,
        whenText: triggerText || say('routine.when.listening'),
        icon,
        iconUrl,
      });
    }),
  });
}
