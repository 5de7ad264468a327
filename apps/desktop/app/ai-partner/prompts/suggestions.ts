// Examples of what can be asked, for the field in which a person asks. The service may know better ones for the place.
import { useEffect, useMemo, useState } from 'react';
import { aiCallBlocked } from '../../core/ai/ai-gate.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { COUNTRY_KEY } from '../../core/session/kept-of-person.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useRotatingPlaceholderState } from './rotation.ts';

export type PromptSurface = 'ai-panel' | 'new-folder' | 'new-page' | 'templates';

export interface SuggestionContext {
  countryCode?: string;
  folderName?: string;
  fileName?: string;
  elementSummary?: string;
}

export interface PromptSuggestion {
  text: string;
  currentTarget: string;
  /** Empty while the field holds something. */
  placeholder: string;
}

export function useAIPromptSuggestion(
  surface: PromptSurface,
  { value, context = {} }: { value: string; context?: SuggestionContext },
): PromptSuggestion {
  const { t, locale } = useTranslation();
  const own = useMemo(() => builtInExamples(surface, t), [surface, t]);
  const served = useDynamicPromptSuggestions(surface, locale, { countryCode: countryHere(), ...context });
  const hasValue = value.trim() !== '';
  const { text, currentTarget } = useRotatingPlaceholderState(served.length ? served : own, hasValue);
  return { text, currentTarget, placeholder: hasValue ? '' : text };
}

/** Empty until the service has answered. */
export function useDynamicPromptSuggestions(
  surface: PromptSurface,
  locale: string,
  { countryCode, folderName, fileName, elementSummary }: SuggestionContext,
): readonly string[] {
  const context = { countryCode, folderName, fileName, elementSummary };
  const key = buildContextKey(surface, locale, context);
  const [shown, setShown] = useState({ key, texts: cache.get(key) ?? [] });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for all of it.
  useEffect(() => {
    let isWanted = true;
    setShown({ key, texts: cache.get(key) ?? [] });
    if (!key || cache.has(key)) return;
    const asked =
      asking.get(key) ?? fetchDynamicSuggestions(surface, locale, context, new AbortController().signal);
    asking.set(key, asked);
    void asked
      .catch(() => [])
      .then((texts) => {
        asking.delete(key);
        if (!texts.length) return;
        cache.set(key, texts);
        if (isWanted) setShown({ key, texts });
      });
    return () => {
      isWanted = false;
    };
  }, [key]);
  return shown.key === key ? shown.texts : [];
}

/** Empty when the service need not be asked: it knows no more than we do. */
export function buildContextKey(surface: string, locale: string, context: SuggestionContext): string {
  const about = [
    (context.countryCode ?? '').toUpperCase(),
    (context.folderName ?? '').slice(0, 120),
    (context.fileName ?? '').slice(0, 120),
    (context.elementSummary ?? '').slice(0, 300),
  ];
  if (!about.some(Boolean) && !ALWAYS_ASKED.has(surface)) return '';
  return [surface, (locale || 'en').toLowerCase(), ...about].join('|');
}

export async function fetchDynamicSuggestions(
  surface: string,
  locale: string,
  context: SuggestionContext,
  signal: AbortSignal,
): Promise<string[]> {
  if (aiCallBlocked('ai.prompt-suggestions')) return [];
  const { countryCode = '', folderName = '', fileName = '', elementSummary = '' } = context;
  const answer = await fetch(apiUrl('/api/v1/ai/prompt-suggestions'), {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify({ surface, locale, countryCode, folderName, fileName, elementSummary }),
    signal,
  });
  const { suggestions } = (answer.ok ? await answer.json().catch(() => null) : null) ?? { suggestions: null };
  if (!Array.isArray(suggestions)) return [];
  return suggestions
    .filter((text) => typeof text === 'string' && text.trim())
    .map((text: string) => text.trim());
}

/** The examples that come with the program, one behind the other between bars. */
export function builtInExamples(surface: PromptSurface, t: (key: string) => string): readonly string[] {
  const listed = (key: string) => {
    const text = t(key);
    return text === key ? [] : text.split('|').map((one) => one.trim());
  };
  const examples = listed(`aiPrompts.${surface}`);
  return surface === 'new-folder' ? classFirstExamples(listed('create.classIdeas'), examples) : examples;
}

/** Teachers find theirs first: every other one is an idea for a class. */
export function classFirstExamples(ideas: readonly string[], examples: readonly string[]): string[] {
  const most = Math.max(ideas.length, examples.length);
  return Array.from({ length: most }, (_, at) => [ideas[at], examples[at]])
    .flat()
    .filter((text): text is string => Boolean(text));
}

/** What is behind the typed text when the continuation is taken. */
export function joinServerSuffix(text: string, continuation: string): string {
  const suffix = continuation.trimEnd();
  if (!suffix) return '';
  if (!text || /\s$/.test(text)) return suffix.trimStart();
  if (/^\s/.test(suffix)) return ` ${suffix.trimStart()}`;
  return /[\p{L}\p{N}]$/u.test(text) && /^[\p{L}\p{N}]/u.test(suffix) ? ` ${suffix}` : suffix;
}

/** What is written at Easter or for the tax office depends on it. */
function countryHere(): string {
  return deviceStorage()?.getItem(COUNTRY_KEY) ?? '';
}

const ALWAYS_ASKED = new Set(['new-folder']);
const cache = new Map<string, readonly string[]>();
const asking = new Map<string, Promise<readonly string[]>>();
