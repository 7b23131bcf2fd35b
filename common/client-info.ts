/** What every request to the servers says about this installation. */
export interface ClientInfo {
  readonly device_id: string;
  readonly device_type: 'desktop_app';
  readonly device_name: string;
  readonly os_version: string;
  readonly app_version: string;
  readonly language: string;
  /** Milliseconds since the Unix epoch, taken when the record was made. */
  readonly timestamp: number;
}

/** The value of the header "Zelu-Client-Info": JSON whose characters outside ASCII are escaped, so that any name can travel. */
export function toAsciiSafeClientInfoHeader(info: object): string {
  return JSON.stringify(info).replace(/[^\x20-\x7e]/g, (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`);
}
