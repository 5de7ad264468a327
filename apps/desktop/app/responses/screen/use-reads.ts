// Reads what the responses screen shows of its scope. What is shown stays until the next answer is here, and only the answer to
// the newest question counts.
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { ResponseColumn } from '#shared/responses/columns.ts';
import type {
  ResponsesAnalytics,
  ResponsesForm,
  ResponsesForms,
  ResponsesSchema,
} from '#shared/responses/routes.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { askAnswers } from './ask-answers.ts';
import { readQuery } from './read-query.ts';
import {
  isWithoutQuizzes,
  type ResponsesFilters,
  type ResponsesHost,
  type ResponsesReading,
  type ScopeFacts,
} from './reading.ts';
import { type ResponsesScope, responsesBase } from './scope.ts';

export const NO_FILTERS: ResponsesFilters = {
  formId: null,
  includeTest: false,
  dates: 'all',
  query: { logic: 'and', conditions: [] },
};

const log = createLogger('analytics');

export interface ReadsState {
  reading: ResponsesReading;
  /** Nothing has been read yet. */
  isFirst: boolean;
  isBusy: boolean;
  /** The last read of the forms, the columns or the figures has failed: the person is told, and may try again. */
  error: string | null;
}

export function useReads(scope: ResponsesScope, host: ResponsesHost): ReadsState {
  const base = responsesBase(scope);
  const [facts, setFacts] = useState<ScopeFacts>(NOTHING_KNOWN);
  const [filters, setFilters] = useState(NO_FILTERS);
  const [version, setVersion] = useState(0);
  const [read, setRead] = useState<{ analytics: ResponsesAnalytics; columns: ResponseColumn[] } | null>(null);
  const [views, setViews] = useState<ResponsesReading['views']>([]);
  const [isBusy, setBusy] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const [formsError, setFormsError] = useState<string | null>(null);
  const isDecided = useRef(false);
  const reload = useCallback(() => setVersion((last) => last + 1), []);
  const changeFilters = useCallback((change: Partial<ResponsesFilters>) => {
    if (change.includeTest !== undefined) isDecided.current = true;
    setFilters((last) => ({ ...last, ...change }));
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version is read anew.
  useEffect(() => {
    const stop = new AbortController();
    const query = 'includeTest=true&includeSchema=true';
    askAnswers(base, 'GET /forms', {}, { query, signal: stop.signal, silent: true })
      .then((answer) => {
        if (stop.signal.aborted) return;
        setFacts(factsOf(answer));
        setFormsError(null);
      })
      .catch((failure) => {
        if (stop.signal.aborted) return;
        log.warn('[analytics] forms fetch failed', statusOf(failure));
        setFormsError(`forms:${statusOf(failure) ?? ''}`);
      });
    return () => stop.abort();
  }, [base, version]);

  const isPage = scope.type === 'page' && !isLocalContext();
  useEffect(() => {
    if (!isPage) return;
    const stop = new AbortController();
    const route = `/pages/${encodeURIComponent(scope.id)}/publish/analytics`;
    apiFetch<{ daily?: unknown } | null>('GET', route, undefined, { signal: stop.signal, silent: true })
      .then((answer) => !stop.signal.aborted && Array.isArray(answer?.daily) && setViews(answer.daily))
      .catch((failure) => {
        if (!stop.signal.aborted) log.warn('[analytics] page-views fetch failed', statusOf(failure));
      });
    return () => stop.abort();
  }, [isPage, scope.id]);

  const { formId, dates, query, includeTest } = filters;
  const genericOnly = isWithoutQuizzes(facts, formId) || undefined;
  const address = useCallback<ResponsesReading['address']>(
    (file, own) => `${base}/${file}?${readQuery({ formId, dates, query }, own)}`,
    [base, formId, dates, query],
  );
  const ask = useCallback<ResponsesReading['ask']>(
    (route, own, given) =>
      askAnswers(base, route, {} as never, { ...given, query: readQuery({ formId, dates, query }, own) }),
    [base, formId, dates, query],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version is read anew.
  useEffect(() => {
    const stop = new AbortController();
    const options = { signal: stop.signal, silent: true };
    const schema = ask('GET /schema', { genericOnly }, options).catch((failure) => {
      if (!stop.signal.aborted) log.warn('[analytics] schema fetch failed', statusOf(failure));
      return 'failed' as const;
    });
    setBusy(true);
    Promise.all([ask('GET /analytics', { includeTest, timeZone: ownTimeZone() }, options), schema])
      .then(([analytics, told]) => {
        if (stop.signal.aborted) return;
        // Columns that can't be read stay as they were.
        setRead((last) => ({
          analytics,
          columns: told === 'failed' ? (last?.columns ?? []) : columnsOf(told),
        }));
        setError(told === 'failed' ? 'schema' : null);
      })
      .catch((failure) => {
        if (stop.signal.aborted) return;
        log.warn('[analytics] fetch failed', statusOf(failure));
        setError(`analytics:${statusOf(failure) ?? ''}`);
      })
      .finally(() => !stop.signal.aborted && setBusy(false));
    return () => stop.abort();
  }, [ask, includeTest, genericOnly, version]);

  // Test answers are shown from the start only where there is nothing else.
  const isOnlyTests = read?.analytics.submissions.total === 0 && facts.forms.some(({ count }) => count > 0);
  useEffect(() => {
    if (!facts.isRead || !read || isDecided.current) return;
    isDecided.current = true;
    if (isOnlyTests) setFilters((last) => ({ ...last, includeTest: true }));
  }, [facts.isRead, read, isOnlyTests]);

  const reading = useMemo<ResponsesReading>(
    () => ({
      scope,
      base,
      facts,
      filters,
      changeFilters,
      ask,
      address,
      version,
      reload,
      host,
      analytics: read?.analytics ?? null,
      columns: read?.columns ?? [],
      views,
    }),
    [views, scope, base, facts, filters, changeFilters, ask, address, version, reload, host, read],
  );
  return { reading, isFirst: !read && !error && !formsError, isBusy, error: formsError ?? error };
}

/** Days are counted as the person has them, wherever the answers are kept. */
function ownTimeZone(): string | undefined {
  return Intl.DateTimeFormat().resolvedOptions().timeZone;
}

function columnsOf(told: ResponsesSchema | null): ResponseColumn[] {
  return Array.isArray(told?.fields) ? told.fields : [];
}

export function factsOf(answer: Partial<ResponsesForms> | null): ScopeFacts {
  const forms = Array.isArray(answer?.forms) ? answer.forms.map(formOf) : [];
  const published = answer?.published === true;
  const quizzes = forms.filter(({ schemaContract }) => schemaContract === ASSESSMENT_ENTRY_CONTRACT);
  return {
    isRead: true,
    isLocal: isLocalContext(),
    forms,
    published,
    pageName: text(answer?.pageName) ?? '',
    folderId: text(answer?.folderId),
    publicUrl: text(answer?.publicUrl),
    isPrivateLink: published && answer?.visibility === 'unlisted',
    mayGiveToClass: answer?.permissions?.publish === true,
    gradebookEnabled: answer?.gradebookEnabled === true,
    hasQuizzes: quizzes.length > 0,
    hasPlainForms: quizzes.length < forms.length,
  };
}

const NOTHING_KNOWN: ScopeFacts = { ...factsOf(null), isRead: false };

function formOf(form: ResponsesForm): ResponsesForm {
  const { count, index, schema, schemaContract } = form;
  return {
    ...form,
    count: Number(count) || 0,
    index: typeof index === 'number' ? index : 0,
    schema: Array.isArray(schema) ? schema : undefined,
    schemaContract: text(schemaContract),
  };
}

function text(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}
