import {
  OnboardingProfessionOptions,
  OnboardingRoutineRecommendation,
  OnboardingRoutineRecommendations,
} from '../../common/services/onboarding.ts';
import { plain } from '../language/write-markdown.ts';
import { ROUTINE_TEMPLATES } from '../routines/templates.ts';

/** What people do, and which routines help them with it. */

export const PROFESSIONS = OnboardingProfessionOptions.create({
  language: 'en',
  title: 'What do you do?',
  subtitle: 'Choose what fits best, or write it yourself.',
  allowCustomInput: true,
  groups: [
    { id: 'company', label: 'In a company', options: ['Product manager', 'Engineer', 'Designer', 'Sales', 'Marketing', 'Founder'] },
    {
      id: 'knowledge',
      label: 'With people and knowledge',
      options: ['Consultant', 'Researcher', 'Teacher', 'Recruiter', 'Lawyer', 'Student'],
    },
  ],
});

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
export const routinesSuiting = (role: string): string[] => Object.entries(SUITED).flatMap(([id, words]) => (words.test(role) ? id : []));

const RECOMMENDED = 3;

/** The routines that suit the role best come first. */
export function recommendRoutines(role: string): OnboardingRoutineRecommendations {
  const suited = Object.entries(SUITED).toSorted(([, a], [, b]) => Number(b.test(role)) - Number(a.test(role)));
  const best = suited.flatMap(([id]) => ROUTINE_TEMPLATES.find(({ templateId }) => templateId === id) ?? []).slice(0, RECOMMENDED);
  return OnboardingRoutineRecommendations.create({
    text: `You said **${plain(role)}**. These three go well with that. You can change or pause them at any time.`,
    routines: best.map(({ templateId, name, goal, triggerText, icon, iconUrl }) =>
      OnboardingRoutineRecommendation.create({
        routineId: templateId,
        title: name,
        goal,
        prompt: goal,
        whenText: triggerText || 'While you listen',
        icon,
        iconUrl,
      }),
    ),
  });
}
