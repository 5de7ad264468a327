// How the program reads what people ask for, and what it finds in a document: to be tried before the screens that ask it.
import { type ReactNode, useMemo, useState } from 'react';
import { writePicturePdf } from '#shared/asks/blackout/picture-pdf.ts';
import { answerFromDocs } from '#shared/asks/documents/answer.ts';
import { genresOf } from '#shared/asks/documents/genres.ts';
import { extractFields } from '#shared/asks/fields/extract/extract-fields.ts';
import { askedPeople } from '#shared/asks/reader/people/asked-people.ts';
import { readKin } from '#shared/asks/reader/people/kin.ts';
import { readAsk } from '#shared/asks/reader/read-ask.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import { detectSensitive } from '#shared/asks/sensitive/checks.ts';
import { saveDownload } from '../core/host/save-download.ts';
import { Button } from '../core/kit/controls/button.tsx';
import { BlackoutReview } from '../teammate/blackout/blackout-review.tsx';
import { statementPdf } from '../teammate/blackout/statement-pdf.ts';
import { useParserWarm } from '../teammate/parser-warm/use-parser-warm.ts';
import { useSettledText } from '../teammate/parser-warm/use-settled-text.ts';
import { KitRow } from './kit-row.tsx';

/**
 * Joined by line breaks because findingsOf splits the text at them again. The third line holds
 * what DocumentReadings asks for at the start, so an answer can be looked for before anybody
 * types.
 */
const SAMPLE = [
  'Form W-9 Request for Taxpayer Identification Number',
  'Name: Harbor Light LLC',
  'Employer identification number 12-3456789',
].join('\n');

/**
 * The three parts share no state: typing in one does not compute the others anew.
 */
export function AsksPieces(): ReactNode {
  return (
    <>
      <AskReadings />
      <DocumentReadings />
      <ReviewedPdf />
    </>
  );
}

/**
 * The input shows `text` at once, while the reading is made from what useSettledText gives back
 * for it. An ask of nothing but spaces yields an empty list.
 */
function AskReadings(): ReactNode {
  useParserWarm();
  const [text, setText] = useState('');
  const ask = useSettledText(text);
  // Kept until `ask` changes. As readingOf takes the present time itself, relative dates are
  // counted from the moment of that computation and not from each render.
  const reading = useMemo(() => readingOf(ask), [ask]);
  return (
    <KitRow name="What an ask means, while it is typed">
      <input
        className="ds-field kit-wide"
        aria-label="An ask"
        placeholder="Invoices from last quarter"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Found things={reading} />
    </KitRow>
  );
}

/**
 * Text and question settle separately, and a change of either runs findingsOf over both. The two
 * start filled, so the list has something to work on at the first render.
 */
function DocumentReadings(): ReactNode {
  const [text, setText] = useState(SAMPLE);
  const [question, setQuestion] = useState('what is the EIN');
  const paper = useSettledText(text);
  const asked = useSettledText(question);
  const found = useMemo(() => findingsOf(paper, asked), [paper, asked]);
  return (
    <KitRow name="What a document holds, and what it answers">
      <textarea
        className="ds-field kit-wide"
        aria-label="A document's text"
        rows={6}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <input
        className="ds-field kit-wide"
        aria-label="A question to it"
        value={question}
        onChange={(event) => setQuestion(event.target.value)}
      />
      <Found things={found} />
    </KitRow>
  );
}

/** The copy that would be sent is downloaded. */
function ReviewedPdf(): ReactNode {
  // Null means that no review is open. Bytes and name are set together, because both are spread
  // into BlackoutReview as its props.
  const [file, setFile] = useState<{ bytes: Uint8Array; name: string } | null>(null);
  // Receives undefined when the file input holds no file, and then leaves an open review as it is.
  // The state is set after the whole file is read, so the review gets complete bytes.
  const open = async (chosen: File | undefined): Promise<void> => {
    if (chosen) setFile({ bytes: new Uint8Array(await chosen.arrayBuffer()), name: chosen.name });
  };
  // Both ways in, the made statement and a chosen file, end in the same state and so in the same
  // review. What is saved is written from the pages the review hands to `send`, not from the
  // original bytes; Statement.pdf becomes "Copy of Statement.pdf".
  return (
    <KitRow name="Numbers of a PDF, hidden before it is sent">
      <Button look="outline" onClick={() => setFile({ bytes: statementPdf(), name: 'Statement.pdf' })}>
        Hide numbers in a statement
      </Button>
      <input
        type="file"
        accept="application/pdf"
        aria-label="A PDF of your own"
        onChange={({ target }) => {
          // `open` takes the File before the next line empties the input, so the reading goes on
          // undisturbed. `void` marks that its promise is not awaited here.
          void open(target.files?.[0]);
          // A browser fires no change event when the same file is chosen twice in a row. Emptying
          // the value lets one open the same PDF again after closing the review.
          target.value = '';
        }}
      />
      {file && (
        <BlackoutReview
          {...file}
          send={async ({ pages }) => saveDownload(new Blob([writePicturePdf(pages)]), `Copy of ${file.name}`)}
          onClose={() => setFile(null)}
        />
      )}
    </KitRow>
  );
}

type Things = Record<string, unknown>;

/**
 * Drops what isEmpty calls empty, so a label appears where something was found. Strings are shown
 * bare; other values go through JSON, so an array keeps its brackets and a 0 is shown as 0.
 */
function Found({ things }: { things: Things }): ReactNode {
  return (
    <dl className="kit-found">
      {Object.entries(things)
        .filter(([, value]) => !isEmpty(value))
        .map(([name, value]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{typeof value === 'string' ? value : JSON.stringify(value)}</dd>
          </div>
        ))}
    </dl>
  );
}

/**
 * Flattens the results of several readers into one record for Found. The readers run side by side
 * on the same ask; none gets the result of another.
 */
function readingOf(ask: string): Things {
  if (!ask.trim()) return {};
  // `softWindows` is taken out under an unused name to keep it from `more`, which is shown whole.
  // The present time goes in as the point to count from.
  const { order, constraints, softWindows: _, ...more } = readAsk(ask, Date.now());
  // `when` is shown in another form below, and `any`, `consumed` and `keywords` are left out.
  // Whatever other constraints there are land in `narrowing` and appear under their own names.
  const { when, any, consumed, keywords, ...narrowing } = constraints;
  // Each window becomes a pair of days in UTC: the first ten characters of an ISO time such as
  // 2024-01-01T00:00:00.000Z give 2024-01-01. A missing bound is passed through by `&&`, as
  // turning it into a date could throw or give a false day.
  const days = when.map(({ from, to }) =>
    [from, to].map((time) => time && new Date(time).toISOString().slice(0, 10)),
  );
  // Roles come first, then names, in one list. Somebody found by both readers appears twice.
  const named = [...readKin(ask).map(({ role }) => role), ...askedPeople(ask).map(({ name }) => name)];
  // On equal names the later entry wins: `more` overrides the parsed request, `narrowing` may
  // override `named` and `days`, and the two order fields override all before them. Moving a
  // spread therefore changes what is shown.
  return {
    ...parseRequestV2(ask),
    ...more,
    named,
    days,
    ...narrowing,
    sort: order.sort,
    stepBack: order.stepBack,
  };
}

/**
 * The sensitive findings are shown and also handed to answerFromDocs as part of the document, so
 * both rest on one check. The text is wrapped as a single document changed just now.
 */
function findingsOf(text: string, question: string): Things {
  const lines = text.split('\n');
  const sensitive = detectSensitive({}, text);
  const answer = answerFromDocs(
    question,
    [{ id: 'kit', name: 'Document', text, sensitive, mtimeMs: Date.now() }],
    Date.now(),
    { focused: true },
  );
  const fields = extractFields({ lines: lines.map((line) => ({ text: line })) });
  // With two fields of one name, the last value stays. An answer of kind 'value' shows its value,
  // another kind shows the kind's name, and no answer gives undefined, which Found leaves out.
  return {
    private: sensitive,
    genres: genresOf('', lines, null),
    fields: Object.fromEntries(fields.map(({ field, value }) => [field, value])),
    answer: answer?.kind === 'value' ? answer.pick.value : answer?.kind,
  };
}

/**
 * Zero is not empty, since a count of 0 is a finding. Arrays and objects are judged by their own
 * keys: [] has none and is hidden, [null] has one and is shown. A Date or Map would count as empty
 * too, having no such keys.
 */
function isEmpty(value: unknown): boolean {
  if (value === null || value === undefined || value === false || value === '') return true;
  return typeof value === 'object' && Object.keys(value).length === 0;
}
