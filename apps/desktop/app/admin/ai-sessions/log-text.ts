// A session as a text: what staff download, and what its HTML is made of.
import type { AiSession, AiStep } from '#shared/service/admin/ai-sessions.ts';
import { fmtNum } from '../kit/numbers.ts';
import { type LogBox, stepBoxes } from './boxes.ts';
import { stepCallId } from './call-ids.ts';
import { computeCallLatencies, fmtLatency, inOrder, timeOf } from './call-latency.ts';
import { stepChannel } from './channels.ts';

/** What ends a block of the log. */
export const FENCE_END = /^```\s*$/;
/**
 * What would end one for any reader of markdown, which the file may be opened with: also a longer or an indented line, and one
 * between two carriage returns.
 */
const ENDS_ANYWHERE = /(?<=^|[\r\n])(?= {0,3}`{3,}[^\S\r\n]*(?:[\r\n]|$))/g;

/** `origin` stands before the path of the page's editor. */
export function buildSessionLogMarkdown(session: AiSession, steps: readonly AiStep[], origin = ''): string {
  const ordered = inOrder(steps);
  const began = timeOf(ordered[0]?.ts);
  const ended = timeOf(ordered.at(-1)?.ts);
  const hasTimes = began !== undefined && ended !== undefined;
  const { id, callId, status, pagePath, editorPath, startedAt } = session;
  const head = [
    `# Session log — ${callId ?? '—'}`,
    '',
    `- **Session:** ${id}`,
    `- **Status:** ${status}`,
    pagePath && `- **Page:** ${pagePath}`,
    editorPath && `- **Editor URL:** ${origin}${editorPath}`,
    `- **Started:** ${new Date(startedAt).toLocaleString()}`,
    `- **Steps:** ${ordered.length}`,
    hasTimes && `- **Total latency:** ${fmtLatency(ended - began)} (first → last step)`,
    '',
  ].filter((line) => typeof line === 'string');
  if (ordered.length === 0) head.push('_No steps captured for this session._', '');
  const latencies = computeCallLatencies(ordered);
  const lines = ordered.flatMap((step) => [
    '---',
    '',
    stepHead(step, latencies.get(step.seq), began),
    '',
    ...stepBoxes(step).flatMap(boxLines),
  ]);
  return [...head.map(inOneLine), ...lines].join('\n');
}

function stepHead(step: AiStep, latency: number | undefined, began: number | undefined): string {
  const { seq, ts, type, status, tokens } = step;
  const callId = stepCallId(step);
  const at = timeOf(ts);
  const parts = [
    `## #${seq}`,
    callId && `\`${callId}\``,
    `${type} · ${stepChannel(type).label}`,
    status,
    latency !== undefined && `⏱ ${fmtLatency(latency)}`,
    at !== undefined && began !== undefined && `+${fmtLatency(at - began)}`,
    tokens &&
      `tokens in/out: ${tokens.input ?? 0}/${tokens.output ?? 0}${tokens.cache ? ` (cache ${tokens.cache})` : ''}`,
  ];
  return inOneLine(parts.filter(Boolean).join(' · '));
}

function boxLines({ label, body, chars }: LogBox): string[] {
  const title = inOneLine(`### ${label}`);
  if (body === undefined || body === null) return [`${title} — none`, ''];
  return [chars > 0 ? `${title} — ${fmtNum(chars)} chars` : title, '', logFence(body), ''];
}

/** Names come from outside: a second line of one would be read as a line of the log. */
const inOneLine = (line: string): string => line.replace(/\s*[\r\n]\s*/g, ' ');

/** A line of the body that would end the block is indented: what follows it would be read as steps. */
export function logFence(body: unknown): string {
  const text = typeof body === 'string' ? body : logPretty(body);
  return ['```', text.replace(ENDS_ANYWHERE, '    '), '```'].join('\n');
}

/** Like JSON, but texts of several lines stand as they are. */
export function logPretty(value: unknown, indent = ''): string {
  const inner = `${indent}  `;
  if (value === undefined || value === null) return 'null';
  if (['number', 'boolean', 'bigint'].includes(typeof value)) return String(value);
  if (typeof value === 'string') {
    if (!value.includes('\n')) return JSON.stringify(value);
    return ['"', ...value.split('\n').map((line) => inner + line), `${indent}"`].join('\n');
  }
  if (Array.isArray(value)) {
    return inBrackets(
      '[]',
      value.map((one) => logPretty(one, inner)),
      indent,
    );
  }
  if (typeof value === 'object') {
    const fields = Object.entries(value);
    return inBrackets(
      '{}',
      fields.map(([name, one]) => `${JSON.stringify(name)}: ${logPretty(one, inner)}`),
      indent,
    );
  }
  return JSON.stringify(value) ?? String(value);
}

function inBrackets(brackets: string, parts: readonly string[], indent: string): string {
  if (parts.length === 0) return brackets;
  const lines = parts.map((part) => `${indent}  ${part}`).join(',\n');
  return `${brackets[0]}\n${lines}\n${indent}${brackets[1]}`;
}
