// What an AI is told of the template that it builds from. What can't be fetched is absent, and the build goes on.
import { isHtmlName, isMainPageName, leafOf } from '#shared/files/drive-path.ts';
import { stored } from '../../core/analytics/stored.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { LOCALE_STORAGE_KEY } from '../../core/words/translate.ts';
import { fieldsOf, QUIETLY } from './generation-marker.ts';

export interface TemplateVariables {
  /** Stands alone: it says all that the two others would. */
  templateGrounding?: string;
  templateInstructions?: string;
  /** The start of the template's entry page. */
  templateStyleReference?: string;
}

export const TEMPLATE_STYLE_REF_MAX_CHARS = 12_000;

export async function fetchTemplateVarsForAIBuild(slug: string): Promise<TemplateVariables> {
  const ask = (part: string) => {
    const path = `/templates/${encodeURIComponent(slug)}/${part}`;
    return fieldsOf(apiFetch<Record<string, unknown>>('GET', path, undefined, QUIETLY));
  };
  const { hasGrounding, grounding } = await ask('grounding');
  if (hasGrounding === true && isText(grounding)) return { templateGrounding: grounding };

  const { content: instructions } = await ask('instructions');
  const listed = await ask(`files?locale=${encodeURIComponent(stored(LOCALE_STORAGE_KEY) || 'en')}`);
  const files = (Object.values(listed) as (TemplateFile | null)[]).filter((file) => isText(file?.relativePath));
  const entry = pickEntryFile(files.map((file) => file!.relativePath));
  const page = files.find((file) => file!.relativePath === entry)?.content;
  return {
    ...(isText(instructions) ? { templateInstructions: instructions } : {}),
    ...(isText(page) ? { templateStyleReference: page.slice(0, TEMPLATE_STYLE_REF_MAX_CHARS) } : {}),
  };
}

/** The first main page, else the first page, else the first file. */
export function pickEntryFile(names: readonly string[] | null | undefined): string | null {
  return names?.find((name) => isMainPageName(leafOf(name))) ?? names?.find(isHtmlName) ?? names?.[0] ?? null;
}

interface TemplateFile {
  relativePath: string;
  content?: unknown;
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}
