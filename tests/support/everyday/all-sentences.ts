import type { Everyday } from './everyday.ts';
import { SENTENCES as BAKER } from './sentences/baker.ts';
import { SENTENCES as BARISTA } from './sentences/barista.ts';
import { SENTENCES as BEEKEEPER } from './sentences/beekeeper.ts';
import { SENTENCES as CATERER } from './sentences/caterer.ts';
import { SENTENCES as CHANGED_PLANS } from './sentences/changed-plans.ts';
import { SENTENCES as CONSULTANT } from './sentences/consultant.ts';
import { SENTENCES as CYCLIST } from './sentences/cyclist.ts';
import { SENTENCES as DRIVER } from './sentences/driver.ts';
import { SENTENCES as DUTIES } from './sentences/duties.ts';
import { SENTENCES as EASILY_MISREAD } from './sentences/easily-misread.ts';
import { SENTENCES as ENGINEER } from './sentences/engineer.ts';
import { SENTENCES as EVENT_PLANNER } from './sentences/event-planner.ts';
import { SENTENCES as FARMER } from './sentences/farmer.ts';
import { SENTENCES as FOLLOW_UPS } from './sentences/follow-ups.ts';
import { SENTENCES as FOUNDER } from './sentences/founder.ts';
import { SENTENCES as GRANDMOTHER } from './sentences/grandmother.ts';
import { SENTENCES as HEADTEACHER } from './sentences/headteacher.ts';
import { SENTENCES as MIDWIFE } from './sentences/midwife.ts';
import { SENTENCES as NOTARY } from './sentences/notary.ts';
import { SENTENCES as OFFICE_MANAGER } from './sentences/office-manager.ts';
import { SENTENCES as ON_THE_WAY } from './sentences/on-the-way.ts';
import { SENTENCES as PARENT } from './sentences/parent.ts';
import { SENTENCES as PLUMBER } from './sentences/plumber.ts';
import { SENTENCES as PRODUCER } from './sentences/producer.ts';
import { SENTENCES as PROJECT_MANAGER } from './sentences/project-manager.ts';
import { SENTENCES as SALESPERSON } from './sentences/salesperson.ts';
import { SENTENCES as STUDENT } from './sentences/student.ts';
import { SENTENCES as TEAM_LEAD } from './sentences/team-lead.ts';
import { SENTENCES as TOLD_BEFORE } from './sentences/told-before.ts';
import { SENTENCES as VET } from './sentences/vet.ts';

/** Most files are by people who knew neither the assistant's code nor each other's sentences. */
export const ALL_SENTENCES: readonly Everyday[] = [
  TEAM_LEAD,
  CYCLIST,
  EVENT_PLANNER,
  PARENT,
  CONSULTANT,
  SALESPERSON,
  FOLLOW_UPS,
  PROJECT_MANAGER,
  FOUNDER,
  EASILY_MISREAD,
  BAKER,
  OFFICE_MANAGER,
  ON_THE_WAY,
  STUDENT,
  FARMER,
  DRIVER,
  VET,
  CATERER,
  HEADTEACHER,
  PLUMBER,
  GRANDMOTHER,
  BARISTA,
  NOTARY,
  ENGINEER,
  BEEKEEPER,
  CHANGED_PLANS,
  DUTIES,
  MIDWIFE,
  PRODUCER,
  TOLD_BEFORE,
].flat();
