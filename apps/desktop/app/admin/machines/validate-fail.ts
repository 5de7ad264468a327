// What the log says of a page of the AI's that was no good.

export interface ValidateFail {
  ts: string;
  tool: string;
  file: string;
  round: string;
  callId: string;
  rules: string;
  /** There was no further try. */
  exhausted: boolean;
}

const TAG = '[validate-fail]';

/** Null for every other line. */
export function parseValidateFail(ts: string, msg: string): ValidateFail | null {
  if (!msg?.includes(TAG)) return null;
  const field = (name: string) => new RegExp(`\\b${name}=(\\S+)`).exec(msg)?.[1] ?? '?';
  return {
    ts,
    tool: /\[validate-fail\]\s+(\S+)/.exec(msg)?.[1] ?? '?',
    file: field('file'),
    round: field('round'),
    callId: field('callId'),
    rules: rulesIn(msg),
    exhausted: msg.includes('EXHAUSTED'),
  };
}

/** By places, not by one pattern: a long line without an end to its rules would take that one seconds. */
function rulesIn(msg: string): string {
  const begin = /\brules=\[/.exec(msg);
  if (!begin) return '';
  const from = begin.index + begin[0].length;
  const to = msg.indexOf(']', from);
  return to === -1 ? '' : msg.slice(from, to);
}
