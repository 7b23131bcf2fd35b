import { createLogger } from '../../common/logger.ts';
import { type CallResult, type RuntimeEvent, type Service, Status } from '../../common/service.ts';
import * as Messages from '../../common/services/messages.ts';
import { DiagnosticLogWriter, type LogLevel, type LogMetadata } from '../diagnostic-log.ts';

const logger = createLogger('native');

/** From the runtime's log level on, these are written as well. */
const DETAILS: Partial<Record<LogLevel, number>> = { debug: 1, trace: 2 };

/** The runtime's own log: which methods are called, how they end, and how the connection holds. It never tells what they carry. */
export class RuntimeLog {
  readonly #writer: DiagnosticLogWriter;
  readonly #level: number;

  constructor(directory: string, level: number) {
    this.#writer = new DiagnosticLogWriter(directory, 'sdk', (failure) => logger.error('The log of the runtime failed:', failure));
    this.#level = level;
  }

  write(level: LogLevel, message: string, metadata?: LogMetadata): void {
    if ((DETAILS[level] ?? 0) <= this.#level) this.#writer.log(level, message, metadata);
  }

  async call(serviceId: number, methodId: number, run: () => Promise<CallResult>): Promise<CallResult> {
    const name = methodName(serviceId, methodId);
    this.write('debug', `${name} begins`);
    const begun = performance.now();
    const result = await run();
    const milliseconds = Math.round(performance.now() - begun);
    this.write(result.status === Status.OK ? 'info' : 'warn', name, { status: statusName(result.status), milliseconds });
    return result;
  }

  /** Follows a stream from its opening to its end, whichever side ends it. */
  stream(
    serviceId: number,
    methodId: number,
    emit: (event: RuntimeEvent) => void,
    open: (emit: (event: RuntimeEvent) => void) => () => void,
  ): () => void {
    const name = methodName(serviceId, methodId);
    let isOpen = true;
    const end = (level: LogLevel, word: string, metadata?: LogMetadata) => {
      if (isOpen) this.write(level, `${name} ${word}`, metadata);
      isOpen = false;
    };
    this.write('info', `${name} opened`);
    const close = open((event) => {
      if (event.event === 0) this.write('trace', `${name} delivers`, { bytes: event.payload?.length });
      else if (event.event === 1) end('info', 'completed');
      else end('warn', 'failed', { status: statusName(event.status) });
      emit(event);
    });
    return () => {
      end('info', 'closed');
      close();
    };
  }
}

const isService = (value: unknown): value is Service => typeof value === 'object' && value !== null && 'serviceName' in value;
/** They stand among their messages. */
const services = new Map(
  Object.values<unknown>(Messages)
    .filter(isService)
    .map((service) => [service.serviceId, service]),
);

/** Such as "Routine.listRoutines". */
function methodName(serviceId: number, methodId: number): string {
  const { serviceName = serviceId, methods = {} } = services.get(serviceId) ?? {};
  const [name = methodId] = Object.entries(methods).find(([, { id }]) => id === methodId) ?? [];
  return `${serviceName}.${name}`;
}

const statusName = (status: number = Status.FAILED): string =>
  Object.entries(Status).find(([, each]) => each === status)?.[0] ?? String(status);
