/** A meeting that another program holds on this device. Each look at the device makes a new record. */
export interface DetectedMeeting {
  /** The program that uses the microphone, as the user knows it. */
  readonly appName: string;
  /** The product to name when asking about the meeting; browsers have none. */
  readonly meetingApp?: string;
}

/** What the pages are told of meetings. */
export interface MeetingDecisionState {
  /** The meeting that the user is to be asked about now. */
  readonly meeting: DetectedMeeting | null;
  /** The meeting that has ended while this device goes on listening. */
  readonly endedMeeting: DetectedMeeting | null;
}
