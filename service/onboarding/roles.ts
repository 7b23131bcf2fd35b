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

/** The words of a role that a routine suits, by its template. */
const SUITED: Readonly<Record<string, RegExp>> = {
  'morning-brief': /manage|found|lead|sales|market|consult|recruit|law|chief|head|director|assistant/i,
  'meeting-follow-up': /manage|found|lead|sales|consult|recruit|design|law|engineer|develop|account|coach/i,
  'weekly-review': /engineer|develop|design|research|teach|market|writ|scien|found|student/i,
  'question-keeper': /research|student|teach|engineer|develop|law|journal|scien|doctor|nurse|design/i,
};

const RECOMMENDED = 3;

/** The routines that suit the role best come first. */
export function recommendRoutines(role: string): OnboardingRoutineRecommendations {
  const suits = (templateId: string) => Number(SUITED[templateId]?.test(role) ?? false);
  const best = ROUTINE_TEMPLATES.toSorted((a, b) => suits(b.templateId) - suits(a.templateId)).slice(0, RECOMMENDED);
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
