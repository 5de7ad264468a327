// The server's log, and what it says of pages that the AI has got wrong.
import { type FormEvent, type ReactNode, useState } from 'react';
import { LOG_LEVELS, type LogLine, type LogLineLevel, type ServerLog } from '#shared/service/admin/machines.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { namedOptions } from '../../core/kit/controls/choice.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { Filter } from '../kit/filter.tsx';
import { LiveHead } from '../kit/live-head.tsx';
import { fmtNum } from '../kit/numbers.ts';
import { Panel, Pill } from '../kit/pieces.tsx';
import { usePolledFetch } from '../requests/polled-fetch.ts';
import { enumCodec, idCodec, useUrlState } from '../requests/url-state.ts';
import '../../core/staff/staff.css';
import { fmtTime } from './machine-words.ts';
import './machines.css';
import { parseValidateFail, type ValidateFail } from './validate-fail.ts';

/** On the dark panel, by day and by night. */
export const LEVEL_COLOR: Readonly<Record<LogLineLevel, string>> = {
  info: '#d5dad7',
  warn: '#e7b765',
  error: '#f2938a',
  debug: '#7d8682',
};

/**
 * Used only while "Follow" is ticked; otherwise the fetch is given null in place of an interval.
 */
const FOLLOW_MS = 5000;

/**
 * The empty string is listed beside the levels, so that "no filter" is itself a value the address
 * can hold.
 */
const levelCodec = enumCodec<LogLineLevel | ''>(['', ...LOG_LEVELS], '');
const onlyCodec = enumCodec(['', 'failures'], '');

export function SysAdminLogs(): ReactNode {
  // The three filters live in the address, so a filtered log can be linked to and gone back to.
  // Following and wrapping are plain state and start switched off each time the section opens.
  const [level, setLevel] = useUrlState('level', levelCodec);
  const [text, setText] = useUrlState('q', idCodec);
  const [only, setOnly] = useUrlState('only', onlyCodec);
  const [isFollowed, setFollowed] = useState(false);
  const [isWrapped, setWrapped] = useState(false);
  // Spreading an empty string, null or false adds nothing, so an unset filter leaves no parameter
  // behind. Level "warn" with text "x" gives `level=warn&q=x`; the failures filter is sent as a
  // bare `failures=`, its presence being what is passed on.
  const query = new URLSearchParams({
    ...(level && { level }),
    ...(text && { q: text }),
    ...(only && { failures: '' }),
  });
  // The filters are part of the path, so a changed filter is a different request.
  const live = usePolledFetch<ServerLog>(`/api/v1/sys-admin/logs?${query}`, isFollowed ? FOLLOW_MS : null);
  const { data, loading } = live;
  return (
    <div className="pst-section">
      <LiveHead title="Server logs" live={live} />
      <div className="pst-bar">
        <Search text={text ?? ''} onSearch={(next) => setText(next || null)} />
        <Filter label="Level" options={namedOptions(LOG_LEVELS, String)} chosen={level} onChoose={setLevel} />
        <Check
          label="Only pages that failed their check"
          isOn={only !== ''}
          onChange={(isOn) => setOnly(isOn ? 'failures' : '')}
        />
        <Check label="Follow" isOn={isFollowed} onChange={setFollowed} />
        <Check label="Wrap lines" isOn={isWrapped} onChange={setWrapped} />
      </div>
      {!data && loading && <Skeleton h={320} r={10} />}
      {data && <Failures lines={data.lines} />}
      {data?.lines.length === 0 && <EmptyNote title="The last day has no such line." />}
      {data && data.lines.length > 0 && <Output {...data} isWrapped={isWrapped} />}
    </div>
  );
}

function Search({ text, onSearch }: { text: string; onSearch(text: string): void }): ReactNode {
  // What was searched for may change elsewhere, such as by Back: that counts then.
  const [typed, setTyped] = useState({ of: text, words: text });
  // What was typed counts only as long as the search it was typed over still stands. Typed over
  // "a", then Back makes the search "b": `typed.of` is "a", so the field shows "b". Working this
  // out during the render needs no effect to copy the new text into state.
  const words = typed.of === text ? typed.words : text;
  const submit = (event: FormEvent): void => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Nothing but spaces becomes an empty string, which the caller turns into null and so takes
    // the filter out of the address.
    onSearch(words.trim());
  };
  return (
    <form className="sam-search" role="search" onSubmit={submit}>
      <input
        className="ds-field"
        type="search"
        aria-label="Text in the log"
        placeholder="Text in the log"
        value={words}
        onChange={({ target }) => setTyped({ of: text, words: target.value })}
      />
      <Button look="outline" type="submit">
        Search
      </Button>
    </form>
  );
}

/**
 * The label encloses its box, so the words are clickable and name it without an id.
 */
function Check(props: { label: string; isOn: boolean; onChange(isOn: boolean): void }): ReactNode {
  const { label, isOn, onChange } = props;
  return (
    <label className="sam-check">
      <input type="checkbox" checked={isOn} onChange={({ target }) => onChange(target.checked)} />
      {label}
    </label>
  );
}

function Failures({ lines }: { lines: readonly LogLine[] }): ReactNode {
  // Returning an empty array makes `flatMap` drop the line, so one pass both parses and filters.
  // The log line's id goes along as the key, since a parsed failure has none.
  const found = lines.flatMap(({ id, ts, msg }) => {
    const failure = parseValidateFail(ts, msg);
    return failure ? { id, ...failure } : [];
  });
  // No panel at all without failures: the lines drawn are those the server sent, so a filter
  // narrows this list as well.
  if (found.length === 0) return null;
  return (
    <Panel title="Pages that failed their check" count={found.length} pad={false}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard. */}
      <ul className="sam-failures" tabIndex={0} aria-label="Pages that failed their check">
        {found.map(({ id, ...failure }) => (
          <Failure key={id} {...failure} />
        ))}
      </ul>
    </Panel>
  );
}

/**
 * Being given up outranks the round, which is then not shown. `round` is text and may be "?",
 * where the line named none. The call's id is left to the tooltip.
 */
function Failure({ ts, tool, file, round, callId, rules, exhausted }: ValidateFail): ReactNode {
  return (
    <li>
      <Pill tone={exhausted ? 'bad' : 'warn'}>{exhausted ? 'Given up' : `Round ${round}`}</Pill>
      <div>
        <strong>{rules || 'No rule named'}</strong>
        <small title={callId}>
          {tool} · {file} · {fmtTime(ts)}
        </small>
      </div>
    </li>
  );
}

/**
 * `padEnd(5)` makes "info" and "warn" as long as "error" and "debug". The note below appears only
 * when the server counted more lines than it sent; with 200 of 1000 it names both figures.
 */
function Output({ lines, total, isWrapped }: ServerLog & { isWrapped: boolean }): ReactNode {
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard. */}
      <section className="sam-log" data-wrapped={isWrapped || undefined} aria-label="Log" tabIndex={0}>
        <ol>
          {lines.map(({ id, ts, level, msg }) => (
            <li key={id} style={{ color: LEVEL_COLOR[level] }}>
              <time dateTime={ts}>{new Date(ts).toLocaleTimeString()}</time> {level.padEnd(5)} {msg}
            </li>
          ))}
        </ol>
      </section>
      {total > lines.length && (
        <small>
          The newest {fmtNum(lines.length)} of {fmtNum(total)} lines of the last day.
        </small>
      )}
    </>
  );
}
