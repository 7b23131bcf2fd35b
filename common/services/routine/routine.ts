/*
 * Binds the routine messages into one service, where each method pairs a number with the message
 * that is sent and the one that comes back. The messages live in four neighbouring modules, which
 * are passed on whole, so an importer gets them and `Routine` from here. A name exported by two of
 * those modules would clash in the `export *` lines.
 */
import { call, service } from '../../service.ts';
import * as detail from './detail.ts';
import * as detailV2 from './detail-v2.ts';
import * as library from './library.ts';
import * as records from './records.ts';

export * from './detail.ts';
export * from './detail-v2.ts';
export * from './library.ts';
export * from './records.ts';

/**
 * No number from 1 to 12 is used twice. The two note methods share one answer, and
 * `fetchRoutineDetail` takes its request from `records` but its answer from `detail`.
 */
export const Routine = service(18, 'Routine', {
  listRoutines: call(1, records.ListRoutinesRequest, records.ListRoutinesResponse),
  enableRoutineTemplate: call(2, records.EnableRoutineTemplateRequest, records.EnableRoutineTemplateResponse),
  updateRoutineStatus: call(3, records.UpdateRoutineStatusRequest, records.UpdateRoutineStatusResponse),
  fetchRoutineDetail: call(4, records.FetchRoutineDetailRequest, detail.FetchRoutineDetailResponse),
  updateRoutineSettings: call(5, records.UpdateRoutineSettingsRequest, records.UpdateRoutineSettingsResponse),
  fetchRoutineNote: call(6, records.FetchRoutineNoteRequest, records.RoutineNoteResponse),
  updateRoutineNote: call(7, records.UpdateRoutineNoteRequest, records.RoutineNoteResponse),
  /** Only for what a page has really shown. */
  markRoutineOutputsViewed: call(8, records.MarkRoutineOutputsViewedRequest, records.MarkRoutineOutputsViewedResponse),
  fetchRoutineDetailV2: call(9, detailV2.FetchRoutineDetailV2Request, detailV2.FetchRoutineDetailV2Response),
  fetchRoutineLibrary: call(10, library.FetchRoutineLibraryRequest, library.FetchRoutineLibraryResponse),
  updateRoutineGoal: call(11, records.UpdateRoutineGoalRequest, records.UpdateRoutineGoalResponse),
  fetchRoutineArtifacts: call(12, records.FetchRoutineArtifactsRequest, records.FetchRoutineArtifactsResponse),
});
