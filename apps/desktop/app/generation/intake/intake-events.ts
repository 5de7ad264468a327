// Reads what the service asks before a build: a line for each thing that it finds, as soon as it has found it.
import type { IntakeEvent, IntakeFeature, IntakeQuestion } from '#shared/service/intake.ts';

export interface IntakeSoFar {
  header: Extract<IntakeEvent, { type: 'header' }> | null;
  features: readonly IntakeFeature[];
  questions: readonly IntakeQuestion[];
}

export const NOTHING_ASKED: IntakeSoFar = { header: null, features: [], questions: [] };

/** Answers the event that ended it, or null. An answer that is no stream is that event. */
export async function readIntakeResponse(
  response: Response,
  hear: (event: IntakeEvent) => void,
): Promise<IntakeEvent | null> {
  if (!/ndjson/i.test(response.headers.get('content-type') ?? '') || !response.body) {
    const event: IntakeEvent = { ...((await response.json()) as object), type: 'done' };
    hear(event);
    return event;
  }
  let end: IntakeEvent | null = null;
  const readLine = (line: string): void => {
    const event = parsed(line.trim());
    if (!event) return;
    if (event.type === 'done' || event.type === 'error') end = event;
    hear(event);
  };
  const decoder = new TextDecoder();
  const reader = response.body.getReader();
  let rest = '';
  for (;;) {
    const { done, value } = await reader.read();
    rest += decoder.decode(value, { stream: !done });
    const lines = rest.split('\n');
    rest = lines.pop()!;
    for (const line of lines) readLine(line);
    if (done) break;
  }
  readLine(rest);
  return end;
}

export function foldIntakeEvent(soFar: IntakeSoFar, event: IntakeEvent): IntakeSoFar {
  switch (event.type) {
    case 'header':
      return { ...soFar, header: event };
    case 'feature':
      return { ...soFar, features: [...soFar.features, event.feature] };
    case 'question':
      return soFar.questions.some(({ id }) => id === event.question.id)
        ? soFar
        : { ...soFar, questions: [...soFar.questions, event.question] };
    case 'reset':
      return NOTHING_ASKED;
    default:
      return soFar;
  }
}

function parsed(line: string): IntakeEvent | null {
  try {
    const event: unknown = line && JSON.parse(line);
    return event && typeof event === 'object' ? (event as IntakeEvent) : null;
  } catch {
    return null;
  }
}
