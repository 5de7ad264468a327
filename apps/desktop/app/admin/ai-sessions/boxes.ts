// What a step has to show, in titled boxes. Long material that is the same in each call begins closed.
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import { fieldsOf, requestsIn, stepCallId } from './call-ids.ts';

export interface LogBox {
  label: string;
  body: unknown;
  /** It begins closed. */
  collapsed: boolean;
  /** Of a text; 0 for anything else. */
  chars: number;
}

export function box(label: string, body: unknown, collapsed = false, callId?: string): LogBox {
  return {
    label: callId ? `${label} · \`${callId}\`` : label,
    body,
    collapsed,
    chars: typeof body === 'string' ? body.length : 0,
  };
}

/** Those of one call to an AI, as the service has written it down. */
export function requestBoxes(request: unknown, prefix = ''): LogBox[] {
  const { system, grounding, user, messages, requestJson, ...meta } = fieldsOf(request) ?? {};
  const callId = typeof meta.callId === 'string' ? meta.callId : undefined;
  const own = (label: string, body: unknown, collapsed = false) => box(prefix + label, body, collapsed, callId);
  const boxes: LogBox[] = [];
  if (Object.keys(meta).length > 0) boxes.push(own('META', meta));
  if (isThere(system)) boxes.push(own('SYSTEM', system, true));
  if (isThere(grounding)) boxes.push(own('GROUNDING', grounding, true));
  if (isThere(user)) boxes.push(own('USER', user));
  for (const [index, message] of (Array.isArray(messages) ? messages : []).entries()) {
    const fields = fieldsOf(message);
    const role = String(fields?.role ?? 'user').toUpperCase();
    const body = fields && 'content' in fields ? fields.content : message;
    boxes.push(own(`${role} MESSAGE ${index + 1}`, body, role === 'SYSTEM'));
  }
  if (typeof requestJson === 'string') boxes.push(own('REQUEST JSON', requestJson, true));
  return boxes;
}

export function stepBoxes(step: AiStep): LogBox[] {
  const { input, output, error, meta } = step;
  const callId = stepCallId(step);
  const asked = inputBoxes(input, callId);
  return [
    ...(error ? [box('ERROR', error)] : []),
    ...(asked.length > 0 ? asked : [box('INPUT', input, false, callId)]),
    box('OUTPUT', output, false, callId),
    ...(error && isSet(meta) ? [box('CONTEXT', meta)] : []),
  ];
}

function inputBoxes(input: unknown, callId?: string): LogBox[] {
  const fields = fieldsOf(input);
  const requests = requestsIn(input);
  if (fields && requests.length > 0) {
    const { requests: _, ...rest } = fields;
    const calls = requests.flatMap((request, index) =>
      requestBoxes(request, requests.length > 1 ? `CALL ${index + 1} ` : ''),
    );
    return Object.keys(rest).length > 0 ? [box('INPUT', rest, false, callId), ...calls] : calls;
  }
  if (fields && ['system', 'messages', 'user'].some((name) => name in fields)) return requestBoxes(fields);
  return [];
}

const CLOSED = /^(?:CALL \d+ )?(?:SYSTEM(?: MESSAGE \d+)?|GROUNDING|REQUEST JSON)(?= (?:·|—)|$)/;

/** The same as `collapsed`, read from a box's whole title: with its call, its id and its length. */
export function boxCollapsedByDefault(title: string): boolean {
  return CLOSED.test(title);
}

const isSet = (value: unknown): boolean => value !== undefined && value !== null;
const isThere = (value: unknown): boolean => isSet(value) && value !== '';
