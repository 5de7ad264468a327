// What a template says to whoever writes on in it. The page itself is the example for that: it goes along with each request.
import { apiFetch } from '../../core/service/api-client.ts';

export interface TemplateVariables {
  /** Stands alone: it says all that the instructions would. */
  templateGrounding?: string;
  templateInstructions?: string;
}

/** Never fails: what can't be had is absent, and the page is written without it. */
export async function fetchTemplateVarsForAIBuild(slug: string): Promise<TemplateVariables> {
  const ask = async (part: string): Promise<Record<string, unknown>> => {
    const path = `/templates/${encodeURIComponent(slug)}/${part}`;
    const options = { credentials: 'include', noRetry: true, silent: true, timeoutMs: PATIENCE_MS } as const;
    return (
      (await apiFetch<Record<string, unknown> | null>('GET', path, undefined, options).catch(() => null)) ?? {}
    );
  };
  const { hasGrounding, grounding } = await ask('grounding');
  if (hasGrounding === true && isText(grounding)) return { templateGrounding: grounding };
  const { content } = await ask('instructions');
  return isText(content) ? { templateInstructions: content } : {};
}

/** Somebody waits for their page. */
const PATIENCE_MS = 5000;

function isText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}
