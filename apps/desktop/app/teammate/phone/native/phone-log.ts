// What goes wrong between the page and the phone's program fails nobody: it is noted, without any content.
import { createLogger } from '../../../core/log/logger.ts';

export const log = createLogger('tm-phone');

export const MESSAGE_SHOWN = 60;

/** Such as "denied". */
export function callCode(error: unknown): string {
  const { code, name } = Object(error) as { code?: unknown; name?: unknown };
  return String(code ?? name ?? 'error');
}

/** The beginning of a failure's message. */
export function briefly(error: unknown, most = MESSAGE_SHOWN): string {
  return String(Object(error).message ?? error).slice(0, most);
}

/** The answer, or `otherwise` with a line in the log. `facts` are counts and kinds. */
export async function orElse<Answer, Otherwise>(
  otherwise: Otherwise,
  line: string,
  run: () => Promise<Answer>,
  facts: Record<string, unknown> = {},
): Promise<Answer | Otherwise> {
  try {
    return await run();
  } catch (error) {
    log.warn(line, { ...facts, code: callCode(error) });
    return otherwise;
  }
}
