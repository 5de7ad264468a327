// Whether a name can be somebody's, told while they type it: by its form, and by the address that would follow from it.
import { useEffect, useRef, useState } from 'react';
import type { AddressAvailability } from '#shared/service/account.ts';
import { type CheckedName, deriveHandleSlug, validateDisplayName } from '#shared/text/display-name.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';

export type NameStatus =
  | { state: 'invalid'; message: string }
  /** Its address is the one that the person has. */
  | { state: 'own' }
  | { state: 'checking' }
  /** Also when nobody could say: the service has the last word when it is saved. */
  | { state: 'ok' }
  | { state: 'taken'; freeName?: string };

export interface NameCheckOptions {
  apiRoot: string;
  headers: Record<string, string>;
  /** The person's address now. */
  handle: string | null;
}

/** So long after the last key is the service asked. */
export const CHECK_AFTER_MS = 350;

const log = createLogger('ProfileStep');

export function useNameCheck(name: string, options: NameCheckOptions): NameStatus {
  const { t } = useTranslation();
  const checked = validateDisplayName(name);
  const value = checked.ok ? checked.value : null;
  const slug = value === null ? null : deriveHandleSlug(value);
  const isOwn = slug !== null && slug === options.handle;
  const [answer, setAnswer] = useState<{ to: string; status: NameStatus } | null>(null);
  const latest = useRef(options);
  latest.current = options;

  useEffect(() => {
    if (value === null || slug === null || isOwn) return;
    const stop = new AbortController();
    const timer = setTimeout(async () => {
      const status = await askAbout(slug, value, latest.current, stop.signal);
      if (!stop.signal.aborted) setAnswer({ to: value, status });
    }, CHECK_AFTER_MS);
    return () => {
      clearTimeout(timer);
      stop.abort();
    };
  }, [value, slug, isOwn]);

  if (!checked.ok) return { state: 'invalid', message: nameProblemText(checked, t) };
  if (isOwn) return { state: 'own' };
  return answer?.to === value ? answer.status : { state: 'checking' };
}

/** In the person's language where there is such a text. */
export function nameProblemText({ code, reason }: Extract<CheckedName, { ok: false }>, t: Translate): string {
  const key = `auth.displayNameError.${code}`;
  const text = t(key);
  return text === key ? reason : text;
}

async function askAbout(
  slug: string,
  name: string,
  { apiRoot, headers }: NameCheckOptions,
  signal: AbortSignal,
): Promise<NameStatus> {
  try {
    const query = `slug=${encodeURIComponent(slug)}&name=${encodeURIComponent(name)}`;
    const request = { headers, signal, credentials: 'include' } as const;
    const response = await fetch(`${apiRoot}/workspaces/slug-available?${query}`, request);
    if (!response.ok) return { state: 'ok' };
    const { available, freeName } = (await response.json()) as AddressAvailability;
    if (available === true) return { state: 'ok' };
    return { state: 'taken', ...(typeof freeName === 'string' && { freeName }) };
  } catch (error) {
    if (!signal.aborted) log.warn('[profile-step] address check failed', error);
    return { state: 'ok' };
  }
}
