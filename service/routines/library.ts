import {
  type FetchRoutineLibraryResponse,
  RoutineLibraryCategory,
  RoutineLibrarySample,
  RoutineLibraryTemplate,
} from '../../common/services/routine/library.ts';
import type { RoutineEntry } from '../../common/services/routine/routine.ts';
import { say } from '../i18n/texts.ts';
import { labelWhen, type RoutinePlan } from './plan.ts';
import { SHELVES, TEMPLATES, type Template, textsOf } from './templates.ts';

/** The shelves on which the user finds routines to turn on. */

const TAG = 'enable-routine-template';
const SEED = new RegExp(`^<${TAG} id="(?<id>[^"]*)">`);

/** Tells the assistant which template a conversation is to turn on. */
const seedOf = ({ templateId, name }: Template): string =>
  [
    `<${TAG} id="${templateId}">`,
    `The user pressed the button that enables the template "${name}" on the Routines page. The application wrote the message that comes with this.`,
    '',
    'Register the routine at once. Only where it needs words that the template lacks, ask for these first, with one short question.',
    `</${TAG}>`,
  ].join('\n');

/** The template that a message's hidden text is to turn on. */
export function templateIn(hiddenText: string): Template | undefined {
  const id = SEED.exec(hiddenText)?.groups?.id;
  return TEMPLATES.find(({ templateId }) => templateId === id);
}

/**
 * All that is offered, with what the account has of it already. Empty filters take everything.
 * `canWork` says whether a routine would have anything to do: of one that waits for an app, a conversation says so.
 */
export function libraryFor(
  own: ReadonlyMap<string, RoutineEntry['id']>,
  filter: { readonly category: string },
  canWork: (plan: RoutinePlan) => boolean = () => true,
): Pick<FetchRoutineLibraryResponse, 'categories' | 'templates'> {
  const offered = TEMPLATES.filter(({ shelf }) => filter.category === '' || shelf === filter.category);
  const toTemplate = (template: Template) => {
    const { templateId, icon, shelf, plan, asks, reads, samples } = template;
    const { name, tagline } = textsOf(templateId);
    return RoutineLibraryTemplate.create({
      ...{ templateId, name, tagline, icon, reads: say(reads) },
      category: shelf,
      triggerText: labelWhen(plan.when),
      enableMode: asks === undefined && canWork(plan) ? 'template' : 'chat',
      seedMessage: seedOf(template),
      routineId: own.get(templateId),
      samples: samples.map((sample) => RoutineLibrarySample.create(sample)),
    });
  };
  const countOf = (id: string) => offered.filter(({ shelf }) => shelf === id).length;
  const toCategory = (id: (typeof SHELVES)[number]) => {
    const texts = { name: say(`routine.shelf.${id}.name`), description: say(`routine.shelf.${id}.description`) };
    return RoutineLibraryCategory.create({ id, ...texts, count: countOf(id) });
  };
  return {
    categories: SHELVES.filter((id) => countOf(id) > 0).map(toCategory),
    templates: offered.map(toTemplate),
  };
}
