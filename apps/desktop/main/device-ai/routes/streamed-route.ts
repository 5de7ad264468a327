// Answers a route at once and sends what its task tells as events. Whatever happens, the stream ends.
import type { DeviceLogger } from '../console-logger.ts';
import type { DeviceRouteContext, DeviceRouteHandler } from '../registry.ts';

export interface StreamedFailure {
  log: Pick<DeviceLogger, 'warn'>;
  /** Before the failure's form in the log. */
  line: string;
  /** Sent last. */
  event: object;
}

export function streamedRoute(
  task: (
    body: Record<string, unknown>,
    send: (event: object) => void,
    context: DeviceRouteContext,
  ) => Promise<unknown>,
  { log, line, event }: StreamedFailure,
): DeviceRouteHandler {
  return async (body, context) => {
    const send = (told: object) => context.chunk(`data: ${JSON.stringify(told)}\n\n`);
    const run = async () => {
      try {
        await task(body, send, context);
      } catch (error) {
        log.warn(`${line} ${errorShape(error)}`);
        send(event);
      } finally {
        context.chunk(null);
      }
    };
    void run();
    return { status: 200 };
  };
}

/** What a log may say of a failure: its kind, never its words. */
export function errorShape(error: unknown): string {
  const { name, code } = (error ?? {}) as { name?: unknown; code?: unknown };
  const shape = [name, code].filter((part) => typeof part === 'string' || typeof part === 'number').join(' ');
  return (shape || typeof error).slice(0, 80);
}
