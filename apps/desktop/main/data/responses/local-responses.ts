// Answers the routes below "/pages/ID/responses" for a page whose answers are kept here: the list and its figures, what people
// scored, and all of it as files. Each request tells what is stored now.
import { baseName, parentRel } from '#shared/files/local-key.ts';
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { isAddedToQuiz } from '#shared/responses/columns.ts';
import type { DatasetRow } from '#shared/responses/page-forms.ts';
import type {
  AnswerRoutes,
  ResponsesAnalytics,
  ResponsesForms,
  ResponsesList,
  ResponsesSchema,
  ScopeInfo,
} from '#shared/responses/routes.ts';
import { isRecord } from '#shared/values/is-record.ts';
import { NoWindow } from '../../../platform/host.ts';
import type { json, LocalApiAnswer } from '../../local-api/answers.ts';
import type { LocalDatasets } from '../local-datasets.ts';
import { sheetsToHtml } from '../reports/report-page.ts';
import { SECTION_TITLE, sectionSheets } from '../reports/section-sheets.ts';
import { sheetsWorkbook } from '../reports/workbook.ts';
import { analyticsFromRows } from './analytics.ts';
import { type AssessmentRead, markedAttemptsOf } from './assessment-read.ts';
import { assessmentSectionOf } from './assessment-report.ts';
import { calendarDays } from './calendar-days.ts';
import { type FieldLabels, fieldLabelsIn, withGoneLabels } from './field-labels.ts';
import { gradebookFromRead, type Quiz } from './gradebook.ts';
import { peopleFromRead } from './people.ts';
import { QuizReads } from './quiz-reads.ts';
import { quizTable } from './quiz-table.ts';
import {
  columns,
  dateRange,
  direction,
  gradebookOpts,
  listIn,
  MOST_PEOPLE,
  queryIn,
  rosterOpts,
  wholeNumber,
} from './request-options.ts';
import { submissionFromRow } from './revisions.ts';
import { type QuizPlace, rosterFromRead } from './roster.ts';
import { groupedBy, orderedRows } from './row-order.ts';
import { type DateRange, rememberedFor } from './shaped-rows.ts';
import { csv, download, safeFileBase, tableXlsx, XLSX_TYPE } from './table-export.ts';
import { type PageSet, schemaFields, viewRows } from './table-rows.ts';

export interface LocalResponsesOptions {
  /**
   * Gets one line for each request that fails while it is being answered, and is handed on to the
   * reading of quizzes. Without it nothing is logged.
   */
  log?: (line: string) => void;
  /** Prints a page; without it there are no PDF files. */
  pdf?: (html: string) => Promise<Uint8Array>;
  /**
   * In milliseconds, as Date.now gives them. It decides which day is today in the figures, and
   * which date a PDF bears.
   */
  now?: () => number;
  /** Lays over a dataset's answers what they were marked with elsewhere. */
  marked?: (set: PageSet) => PageSet;
}

export interface ResponsesRequest {
  method: string;
  /** The page's relative path; that of a folder when it has `pages`. */
  page: string;
  /** Of a folder or a workspace: all pages whose answers are asked for together. */
  pages?: readonly string[];
  /** The names from the top of the tree down to what is asked about, and what each is; for "scope-info". */
  scope?: ScopeInfo;
  /** What people call the page. */
  name: string;
  /** Of the path, behind "/pages/ID/responses/". */
  rest: string;
  query: URLSearchParams;
}

/** A request with the answers that it is about. */
interface Asked extends ResponsesRequest {
  /** Of the whole page. */
  all: PageSet[];
  /** Those that the request names. */
  sets: PageSet[];
  /**
   * The sets still hold the answers of all days; `rowsOf` and `read` leave out what lies outside.
   */
  range: DateRange;
}

/**
 * What a route has to answer by the shared table of routes, so a function here that returns
 * another shape fails the type check.
 */
type Told<Route extends keyof AnswerRoutes> = AnswerRoutes[Route]['answer'];

/**
 * "export-section/question-level/pdf" gives "question-level" and "pdf". Capitals or another format
 * don't match, and such a request is left to others. A well-formed name that is no section
 * matches, and is refused later with 400.
 */
const SECTION = /^export-section\/([a-z-]+)\/(xlsx|pdf)$/;

/**
 * A request goes through `route`: it finds the function for the path, reads the datasets of the
 * pages, narrows them to those asked for, and turns what is thrown into a 500. Answers are read at
 * each request. Between requests the instance keeps its reader of quizzes and the fields' labels,
 * so one instance should serve them all.
 */
export class LocalResponses {
  readonly #datasets: LocalDatasets;
  readonly #log: (line: string) => void;
  readonly #pdf: LocalResponsesOptions['pdf'];
  readonly #now: () => number;
  readonly #quizzes: QuizReads;
  /**
   * By page, one entry each, which is replaced when the markup or the list of gone fields differs.
   * The promise is kept and not its result, so requests that come at the same time share one
   * reading.
   */
  readonly #labels = new Map<string, { html: string; gone: string[]; labels: Promise<FieldLabels> }>();
  readonly #marked: NonNullable<LocalResponsesOptions['marked']>;

  constructor(datasets: LocalDatasets, options: LocalResponsesOptions = {}) {
    // Without `marked` each set goes on as it is.
    const { log = () => {}, pdf, now = Date.now, marked = (set) => set } = options;
    this.#marked = marked;
    this.#quizzes = new QuizReads(log);
    this.#datasets = datasets;
    this.#log = log;
    this.#pdf = pdf;
    this.#now = now;
  }

  /** Null for a request that is none of its own. */
  async route(request: ResponsesRequest, toJson: typeof json): Promise<LocalApiAnswer | null> {
    const { method, page, rest, query } = request;
    // Decided by method and path alone, so a request that belongs to others costs no reading of
    // datasets.
    const answer = method === 'GET' && this.#answerFor(rest, toJson);
    if (!answer) return null;
    // The pages are read side by side, but their datasets stay in the order of the pages.
    const all = (await Promise.all((request.pages ?? [page]).map((one) => this.sets(one)))).flat();
    // `all` is kept beside the chosen sets because the list of forms tells of the whole page,
    // whatever the query names.
    const asked = { ...request, all, sets: pick(all, query), range: dateRange(query) };
    try {
      // The `await` is needed: with a bare `return` a rejected promise would leave this block, and
      // the failure would get past the `catch`.
      return await answer(asked);
    } catch (error) {
      // Anything can be thrown, so what is no Error is made into one before its name and message
      // are read.
      const { name, message } = error instanceof Error ? error : new Error(String(error));
      this.#log(`[local-responses] ${rest || 'list'} failed ${name}: ${message.slice(0, 160)}`);
      // The message stays in the log; the caller is told a fixed word.
      return toJson(500, { error: 'responses_failed' });
    }
  }

  /** The page's datasets with their answers. */
  async sets(page: string): Promise<PageSet[]> {
    const [sets, entries] = await Promise.all([this.#datasets.forPage(page), this.#datasets.entries()]);
    const known = new Map(entries.map((entry) => [entry.id, entry]));
    // The names that need a label because somebody has answered them. A quiz's come from its
    // answers; a form's are its present and past fields, less those that no row has.
    const answered = sets.flatMap((set) => {
      const { id, rows } = set;
      if (isAssessment(set)) return addedNamesIn(rows);
      const { fields = [], past = [] } = known.get(id) ?? {};
      return [...fields, ...past].filter((name) => rows.some((row) => hasAnswer(row, name)));
    });
    // Without datasets there is nothing to label, so the page isn't read.
    const pageText = sets.length ? await this.#datasets.pageText(page) : '';
    const labels = sets.length ? await this.#labelsOf(page, pageText, answered) : undefined;
    // Whether a quiz is still in the page matters only while it has no answers, so the page is
    // searched for its datasets just in that case.
    const hasUnanswered = sets.some((set) => isAssessment(set) && !set.rows.length);
    const asked = hasUnanswered ? await this.#datasets.writtenFrom(page) : null;
    return sets.map((set) => {
      // One answer is enough to keep a dataset from being gone, even when the page no longer
      // writes to it. `asked` is null when no quiz is unanswered, and then none is gone.
      const isGone = asked !== null && !set.rows.length && !asked.has(set.id);
      const fields = known.get(set.id)?.fields ?? [];
      // `marked` comes last, so it gets the set with its page, fields and labels already filled
      // in.
      return this.#marked({ ...set, page, pageText, fields, labels, isGone });
    });
  }

  /** They are read anew when the page was changed, or somebody has answered what it doesn't ask any more. */
  #labelsOf(page: string, html: string, answered: readonly string[]): Promise<FieldLabels> {
    // The quotes keep a short name from being found inside a longer word: "age" isn't taken to be
    // present because of "page".
    const gone = answered.filter((name) => !html.includes(`"${name}"`));
    const known = this.#labels.get(page);
    // The markup alone isn't enough: when the first answer to a removed field comes in, the text
    // is the same but `gone` has grown, and earlier states must be searched.
    if (known?.html === html && known.gone.join() === gone.join()) return known.labels;
    const present = fieldLabelsIn(html);
    // Earlier states are read only when a field is gone. If that fails, the labels of the present
    // page do, and the request goes on.
    const labels = gone.length
      ? withGoneLabels(present, gone, this.#datasets.earlierTexts(page)).catch(() => present)
      : Promise.resolve(present);
    // Kept before the search has ended. There is no `await` since the lookup above, so a second
    // request can't slip in between and start its own.
    this.#labels.set(page, { html, gone, labels });
    return labels;
  }

  #answerFor(
    rest: string,
    toJson: typeof json,
  ): ((asked: Asked) => LocalApiAnswer | Promise<LocalApiAnswer>) | undefined {
    // Without a match there is no section, and the path goes on to the switch.
    const [, section, format] = SECTION.exec(rest) ?? [];
    if (section) return (asked) => this.sectionExport(asked, section, format!);
    // Wraps what a route tells as JSON with status 200. The route is named at each use, so that
    // its answer is checked against the shared type. The exports don't pass through here, since
    // they make files.
    const told =
      <Route extends keyof AnswerRoutes>(tell: (asked: Asked) => Told<Route> | Promise<Told<Route>>) =>
      async (asked: Asked) =>
        toJson(200, await tell(asked));
    switch (rest) {
      case '':
        return told<'GET /'>(list);
      case 'analytics':
        return told<'GET /analytics'>((asked) => this.analytics(asked));
      case 'schema':
        return told<'GET /schema'>(schema);
      case 'forms':
        return told<'GET /forms'>(forms);
      case 'scope-info':
        // A folder or workspace brings its own scope; without one it is a single page.
        return told<'GET /scope-info'>(({ name, scope }) => scope ?? { name, type: 'page' });
      case 'assessment/roster':
        return told<'GET /assessment/roster'>(async (asked) =>
          rosterFromRead(await this.read(asked), placeOf(asked), rosterOpts(asked.query)),
        );
      case 'assessment/people':
        return told<'GET /assessment/people'>(async (asked) =>
          peopleFromRead(markedAttemptsOf(await this.read(asked)), {
            q: asked.query.get('q') ?? undefined,
            limit: wholeNumber(asked.query.get('limit'), 200),
          }),
        );
      case 'gradebook':
        return told<'GET /gradebook'>(async (asked) =>
          gradebookFromRead(await this.read(asked), quizzesIn(asked), gradebookOpts(asked.query)),
        );
      case 'export/csv':
        return async (asked) => {
          const { columns, rows } = await this.table(asked);
          return csv(columns, rows, asked.name);
        };
      case 'export/xlsx':
        return async (asked) => {
          const { columns, rows } = await this.table(asked);
          return tableXlsx(columns, rows, asked.name);
        };
      default:
        return undefined;
    }
  }

  /** The attempts at the page's quizzes; null when there are none. */
  read({ sets, range }: Asked, filter: string | null = null): Promise<AssessmentRead | null> {
    // Sets that are no quizzes are left out here, so callers may pass whatever was asked for. The
    // filter is handed on as the query's text, and null means that all attempts in the range are
    // read.
    return this.#quizzes.of(sets.filter(isAssessment), range, filter);
  }

  /** The answers as a file has them. */
  async table(asked: Asked) {
    const columns = exportColumns(asked);
    // `every` is true for an empty list, hence the check of the length. A page with a quiz and a
    // form together is exported as plain rows.
    const isQuiz = asked.sets.length > 0 && asked.sets.every(isAssessment);
    if (!isQuiz) return { columns, rows: rowsOf(asked) };
    return quizTable(columns, await this.read(asked, asked.query.get('filter')));
  }

  async analytics(asked: Asked): Promise<ResponsesAnalytics> {
    const { sets, query } = asked;
    // With no datasets the completion rate is null and not 0, since there is nothing that could
    // have been completed.
    if (sets.length === 0) {
      const none = { total: 0, today: 0, thisWeek: 0, daily: [] };
      return { submissions: none, fields: [], completionRate: null };
    }
    const rows = rowsOf(asked);
    const schema = schemaFields(sets);
    const now = this.#now();
    const declared = sets.flatMap((set) => set.fields);
    const timeZone = query.get('timeZone');
    const calendar = calendarDays(timeZone);
    // All that the figures depend on besides the rows. The day is part of it because "today" and
    // "this week" change at midnight even when no answer comes; the time zone is, because it moves
    // the limits of the days.
    const question = `figures ${calendar.dayAt(now)} ${JSON.stringify([timeZone, schema, declared])}`;
    const { fields, completionRate, ...when } = rememberedFor(rows, question, () =>
      analyticsFromRows(rows, schema, now, declared, calendar),
    );
    // Left out of the answer when there are no attempts, so a page with nothing but forms has no
    // such key.
    const assessment = assessmentSectionOf(await this.read(asked, query.get('filter')));
    return {
      submissions: { total: rows.length, ...when },
      fields,
      completionRate,
      ...(assessment && { assessment }),
    };
  }

  /** A section of the answers' screen as a file. */
  async sectionExport(asked: Asked, section: string, format: string): Promise<LocalApiAnswer> {
    const { name, query } = asked;
    const title = SECTION_TITLE.get(section);
    // Checked before anything is read, so an unknown section costs nothing.
    if (!title) return refusal(400, 'Unknown section');
    // Without the query's filter, which holds for the report alone. The grade book has its own,
    // "gbFilter".
    const read = await this.read(asked);
    // A file has the whole section, not the part on the screen. These are spread after the options
    // from the query, so "?limit=1" still gives every line up to MOST_PEOPLE, in the order that
    // was asked for.
    const all = { limit: MOST_PEOPLE, offset: 0, sort: query.get('sort') ?? undefined, dir: direction(query) };
    const sheets = sectionSheets(section, {
      report: assessmentSectionOf(await this.read(asked, query.get('filter'))) ?? undefined,
      ...(section === 'gradebook' && {
        gradebook: gradebookFromRead(read, quizzesIn(asked), {
          ...all,
          filter: queryIn(query.get('gbFilter')),
          cols: columns(query),
        }),
      }),
      ...(section === 'question-level' && {
        rosterRows: rosterFromRead(read, placeOf(asked), { ...rosterOpts(query), ...all, needsReview: false })
          .rows,
      }),
    });
    const file = `${safeFileBase(name)} — ${title}`;
    // A workbook needs no printer, so it is done before the PDF's part begins.
    if (format === 'xlsx') return download(await sheetsWorkbook(sheets, title), `${file}.xlsx`, XLSX_TYPE);
    const day = new Date(this.#now()).toLocaleDateString('en-US', { dateStyle: 'medium' });
    try {
      // Without a printer this is undefined, and the code goes on to the 503 below.
      const pdf = await this.#pdf?.(sheetsToHtml(`${name || 'Responses'} — ${title}`, day, sheets));
      if (pdf) return download(pdf, `${file}.pdf`, 'application/pdf');
    } catch (error) {
      // A missing window means that there can be no PDF now. Any other error goes up to `route`,
      // which logs it and answers 500.
      if (!(error instanceof NoWindow)) throw error;
    }
    return refusal(503, 'PDF export is unavailable');
  }
}

function hasAnswer({ data }: DatasetRow, name: string): boolean {
  // Answers stand under `responses`, or directly in the data when there is no such record.
  const answers = isRecord(data?.responses) ? data.responses : data;
  // An own key is asked for, so a field called "constructor" isn't found on every answer by
  // inheritance. An empty value counts too: the name is what matters.
  return isRecord(answers) && Object.hasOwn(answers, name);
}

/**
 * By the array of rows itself, with the number of rows already read. The entry goes when the array
 * does, and another array starts from zero.
 */
const namesIn = new WeakMap<readonly DatasetRow[], { names: Set<string>; read: number }>();

/** A quiz declares no fields, so its answers tell what somebody has added to it. Only those that have come since the last time are read. */
function addedNamesIn(rows: readonly DatasetRow[]): string[] {
  const known = namesIn.get(rows) ?? { names: new Set(), read: 0 };
  namesIn.set(rows, known);
  // Goes on where the last call stopped: after 10 rows were read and 2 were added, it reads the
  // two at 10 and 11. This holds as long as rows are added at the end, since a row that was passed
  // isn't looked at again.
  for (; known.read < rows.length; known.read++)
    for (const name of Object.keys(rows[known.read]!.data ?? {})) known.names.add(name);
  // All names are kept, and sorted out at each call by whether they were added to the quiz.
  return [...known.names].filter(isAddedToQuiz);
}

/** `genericOnly` leaves the quizzes out. */
function pick(sets: readonly PageSet[], query: URLSearchParams): PageSet[] {
  // Naming no dataset means all of them. An id that isn't there gives an empty list and no error.
  const wanted = listIn(query.get('datasetId'));
  const isWithoutQuizzes = query.get('genericOnly') === 'true';
  return sets.filter(
    (set) => (wanted.length === 0 || wanted.includes(set.id)) && !(isWithoutQuizzes && isAssessment(set)),
  );
}

function isAssessment({ contract }: Pick<PageSet, 'contract'>): boolean {
  return contract === ASSESSMENT_ENTRY_CONTRACT;
}

function rowsOf({ sets, range, query }: Asked) {
  // The list, the figures and the exported rows all come through here, so the same query is about
  // the same answers in each.
  return viewRows(sets, range, queryIn(query.get('filter')));
}

/** A file holds all of the answers, so it has a column for whatever any of them holds. */
function exportColumns({ sets }: Asked) {
  return schemaFields(sets, Number.POSITIVE_INFINITY);
}

/** Those of several pages are told apart by their folders. */
function quizzesIn({ sets, pages }: Asked): Quiz[] {
  // Without `pages` there is one page, and its quizzes get no folder. An empty name becomes null
  // too.
  const folderOf = ({ page = '' }: PageSet) => (pages && baseName(parentRel(page))) || null;
  // A quiz that is gone would give a column in which everybody is missing one.
  const asked = sets.filter((set) => isAssessment(set) && !set.isGone);
  return asked.map((set) => ({ id: set.id, name: set.name, folder: folderOf(set) }));
}

function placeOf({ page, sets }: Asked): QuizPlace {
  // The roster tells of attempts by dataset, so it needs the page and the name of each by its id.
  // A set without a page belongs to the one that was asked for.
  const pages = new Map(sets.map((set) => [set.id, set.page ?? page]));
  return { page, pages, names: new Map(sets.map(({ id, name }) => [id, name])) };
}

function schema({ sets }: Asked): ResponsesSchema {
  return { pageId: null, fields: schemaFields(sets), dataViewConfig: null, gradedFields: [] };
}

function list(asked: Asked): ResponsesList {
  const { query } = asked;
  // 50 when left out, and held between 1 and 500: a limit of 0 gives one answer, 9999 gives 500.
  const limit = Math.min(500, Math.max(1, wholeNumber(query.get('limit'), 50)));
  const offset = Math.max(0, wholeNumber(query.get('offset'), 0));
  // Put in order before grouping and cutting, so that the parts of a long list fit together. The
  // latest come first unless "asc" is asked for.
  const ordered = orderedRows(
    rowsOf(asked),
    query.get('sortBy'),
    query.get('sortDir') === 'asc' ? 'asc' : 'desc',
  );
  const field = query.get('groupBy');
  // Without "groupBy" there are no groups, and the answer has no such key.
  const { rows, groups } = field ? groupedBy(field, ordered) : { rows: ordered };
  // The groups and the total are of all rows found, not of this part. With three rows, a limit of
  // 1 and no offset, 1 < 3 tells that there are more.
  return {
    submissions: rows.slice(offset, offset + limit).map((row) => submissionFromRow(null, row)),
    total: rows.length,
    hasMore: offset + limit < rows.length,
    ...(groups && { groups }),
  };
}

/** On one's own computer, one may do everything with one's answers that can be done here. */
function forms({ all, name, query }: Asked): ResponsesForms {
  // Read from all datasets together, so each form carries the same columns and the same count.
  // When they aren't asked for, the count is 0.
  const columns = query.get('includeSchema') === 'true' ? schemaFields(all) : undefined;
  const permissions = { view: true, export: true, edit: false, delete: false, clear: false };
  // Sorted by id, so that a form keeps its index whatever order the datasets were read in.
  return {
    forms: all
      .toSorted((a, b) => a.id.localeCompare(b.id))
      .map((set, index) => ({
        formId: set.id,
        datasetId: set.id,
        name: set.name || name || 'Responses',
        schemaContract: set.contract,
        index,
        fieldCount: columns?.length ?? 0,
        count: set.rows.length,
        ...(columns && { schema: columns }),
        effectiveRole: 'OWNER',
        permissions,
      })),
    multiForm: all.length > 1,
    pageName: name,
    folderId: null,
    publicUrl: null,
    published: false,
    visibility: 'private',
    effectiveRole: 'OWNER',
    permissions: { publish: false },
    gradebookEnabled: all.some(isAssessment),
  };
}

/**
 * Made by hand, since `toJson` is given to `route` and doesn't reach the section export.
 */
function refusal(status: number, error: string): LocalApiAnswer {
  return { status, headers: { 'Content-Type': 'application/json' }, body: JSON.stringify({ error }) };
}
