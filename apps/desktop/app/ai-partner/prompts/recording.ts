// Whether the service wants to know what a page was asked for, and the mark in the page that says it.
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

/** As long as nobody can say, prompts are recorded. */
export function isAiPromptRecordingEnabled(): Promise<boolean> {
  if (isRecorded !== undefined) return Promise.resolve(isRecorded);
  asking ??= ask().finally(() => {
    asking = null;
  });
  return asking;
}

/** A page carries one such mark at most, the first. */
export function injectAiPromptComment(html: string, prompt: string): string {
  if (!html || !prompt || /<!--\s*(?:lumivex|veska-?rune)-ai-prompt\b/i.test(html)) return html;
  const said = JSON.stringify({ prompt, createdAt: new Date().toISOString() });
  const safe = said.replace(/[<>]/g, escaped).replace(/--/g, '\\u002d\\u002d');
  const marker = `<!-- lumivex-ai-prompt: ${safe} -->`;
  const head = /<head(?=[\s>])[^>]*>/i.exec(html);
  const at = head ? head.index + head[0].length : (/<html(?=[\s>])/i.exec(html)?.index ?? 0);
  return html.slice(0, at) + (head ? `\n${marker}` : `${marker}\n`) + html.slice(at);
}

let isRecorded: boolean | undefined;
let asking: Promise<boolean> | null = null;

async function ask(): Promise<boolean> {
  try {
    const answer = await fetch(apiUrl('/api/v1/ai/config'), {
      headers: credentialHeaders(),
      credentials: 'include',
    });
    if (!answer.ok) return true;
    isRecorded = Boolean(((await answer.json()) as { promptRecording?: unknown } | null)?.promptRecording);
    return isRecorded;
  } catch {
    return true;
  }
}

function escaped(character: string): string {
  return character === '<' ? '\\u003c' : '\\u003e';
}
