// The panel beside a sheet in which one of its charts is described. The chart changes at once.
import {
  ChartArea,
  ChartBar,
  ChartColumn,
  ChartLine,
  ChartPie,
  ChartScatter,
  type LucideIcon,
  X,
} from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { titleOf } from '#shared/charts/sheet/guess.ts';
import {
  SHEET_CHART_LEGENDS,
  SHEET_CHART_TYPES,
  type SheetChartEdit,
  type SheetChartLegend,
  type SheetChartSpec,
  type SheetChartType,
} from '#shared/charts/sheet/sheet-chart-spec.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { parseRange } from '#shared/sheets/formula/references.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { onFrameReport } from '../reports/frame-reports.ts';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import '../design/design.css';
import './chart-editor.css';

/**
 * Typed as a full record, so a new chart type doesn't compile until it has an icon here.
 */
const ICONS: Record<SheetChartType, LucideIcon> = {
  column: ChartColumn,
  bar: ChartBar,
  line: ChartLine,
  area: ChartArea,
  pie: ChartPie,
  scatter: ChartScatter,
};

/**
 * `edit.spec` only fills the panel when it mounts; later specs come in through frame reports.
 * `edit.selector`, `edit.columns` and `edit.lang` are read from the current prop.
 */
export interface ChartEditorProps {
  edit: SheetChartEdit;
  send(action: ToolbarAction): void;
  onClose(): void;
}

export function ChartEditor({ edit, send, onClose }: ChartEditorProps): ReactNode {
  const { t } = useTranslation();
  const { spec, change } = useLiveSpec(edit, send, onClose);
  // The text of the cells field while it is being typed, or null when the field shows
  // `spec.range`. It is kept apart because half a range, such as "A1:", must stay visible without
  // becoming part of the spec.
  const [range, setRange] = useState<string | null>(null);
  const id = useId();
  const panel = useRef<HTMLElement>(null);
  useKeyboardReturn();
  // Runs once, on mount: the keyboard lands on the button of the chart's present type, inside the
  // panel, where Escape is heard.
  useEffect(() => panel.current?.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus(), []);

  // `name` is both the end of the word key and the end of the control's id. The control passed in
  // has to carry the id `${id}-${name}`, or its label points at nothing.
  const field = (name: string, control: ReactNode) => (
    <div className="ce-field">
      <label htmlFor={`${id}-${name}`}>{t(`chartEditor.${name}`)}</label>
      {control}
    </div>
  );
  // The text is kept whatever it is, but only a range that parses is sent. "a1:b3" goes out as
  // "A1:B3", while "A1:" just marks the field invalid; on blur the field returns to the last range
  // in the spec.
  const writeRange = (text: string) => {
    setRange(text);
    if (parseRange(text)) change({ range: text.trim().toUpperCase() });
  };
  // Only the legend tells what the slices of a pie are.
  const choose = (type: SheetChartType) =>
    change(type === 'pie' && spec.legend === 'none' ? { type, legend: 'right' } : { type });
  // An offset without a column gives an empty name. That is also the case for -1, the value of `x`
  // when the chart has no labels.
  const nameAt = (offset: number) => edit.columns.find((column) => column.offset === offset)?.name ?? '';
  const ownTitle = ({ series, x }: SheetChartSpec) => titleOf(series.map(nameAt), nameAt(x), edit.lang);
  /** A title that nobody has written goes on saying what is plotted. */
  const show = (part: Pick<SheetChartSpec, 'series'> & Partial<SheetChartSpec>) =>
    change(spec.title === ownTitle(spec) ? { ...part, title: ownTitle({ ...spec, ...part }) } : part);
  // Taking the offset out first keeps it from standing in the list twice, and sorting keeps the
  // series in column order however they were ticked: adding 1 to [2] gives [1, 2].
  const plot = (offset: number, isPlotted: boolean) => {
    const others = spec.series.filter((each) => each !== offset);
    show({ series: isPlotted ? [...others, offset].sort((a, b) => a - b) : others });
  };
  return (
    <aside
      ref={panel}
      className="dp-side"
      aria-label={t('chartEditor.heading')}
      data-testid="chart-editor"
      onKeyDown={(event) => {
        // Keys pressed in any control of the panel bubble up to here, so Escape closes it from
        // each of them.
        if (event.key !== 'Escape') return;
        event.preventDefault();
        onClose();
      }}
    >
      <header>
        <h2>{t('chartEditor.heading')}</h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={18} aria-hidden="true" />
        </IconButton>
      </header>
      <div className="dp-scroll ce-fields">
        <div className="ce-types" role="group" aria-label={t('chartEditor.type')}>
          {SHEET_CHART_TYPES.map((type) => {
            const Icon = ICONS[type];
            return (
              <button key={type} type="button" aria-pressed={type === spec.type} onClick={() => choose(type)}>
                <Icon size={20} aria-hidden="true" />
                {t(`chartEditor.type.${type}`)}
              </button>
            );
          })}
        </div>
        {field(
          'title',
          <input
            id={`${id}-title`}
            className="ds-field"
            value={spec.title}
            onChange={({ target }) => change({ title: target.value })}
          />,
        )}
        {field(
          'range',
          <input
            id={`${id}-range`}
            className="ds-field"
            spellCheck={false}
            value={range ?? spec.range}
            aria-invalid={range !== null && !parseRange(range)}
            onChange={({ target }) => writeRange(target.value)}
            onBlur={() => setRange(null)}
          />,
        )}
        <label className="ce-check">
          <input
            type="checkbox"
            checked={spec.headers}
            onChange={({ target }) => change({ headers: target.checked })}
          />
          {t('chartEditor.headers')}
        </label>
        {field(
          'x',
          <select
            id={`${id}-x`}
            className="ds-field"
            value={spec.x}
            onChange={({ target }) => {
              // The option's value is text, while offsets are compared as numbers. The new label
              // column leaves the series in the same change, since the list of series below no
              // longer offers it: with series [1, 2], choosing 2 sends `x` 2 and series [1].
              const x = Number(target.value);
              show({ x, series: spec.series.filter((offset) => offset !== x) });
            }}
          >
            <option value={-1}>{t('chartEditor.noLabels')}</option>
            {edit.columns.map(({ offset, name }) => (
              <option key={offset} value={offset}>
                {name}
              </option>
            ))}
          </select>,
        )}
        <fieldset className="ce-series">
          <legend>{t('chartEditor.series')}</legend>
          {edit.columns
            .filter(({ offset }) => offset !== spec.x)
            .map(({ offset, name }) => (
              <label key={offset} className="ce-check">
                <input
                  type="checkbox"
                  checked={spec.series.includes(offset)}
                  onChange={({ target }) => plot(offset, target.checked)}
                />
                {name}
              </label>
            ))}
        </fieldset>
        {field(
          'legend',
          <select
            id={`${id}-legend`}
            className="ds-field"
            value={spec.legend}
            onChange={({ target }) => change({ legend: target.value as SheetChartLegend })}
          >
            {SHEET_CHART_LEGENDS.map((legend) => (
              <option key={legend} value={legend}>
                {t(`chartEditor.legend.${legend}`)}
              </option>
            ))}
          </select>,
        )}
      </div>
    </aside>
  );
}

/**
 * What the panel shows: the person's own changes at once, and what the frame answers when it has answered them all. A
 * chart about which it says nothing any more is gone.
 */
function useLiveSpec(edit: SheetChartEdit, send: ChartEditorProps['send'], onClose: () => void) {
  // The initial value is used on the first render only, so a new `edit` prop doesn't overwrite
  // what the person has changed since.
  const [spec, setSpec] = useState(edit.spec);
  // How many questions still lack an answer, and the timer that closes the panel. Both live in a
  // ref because changing them must not draw the panel anew.
  const open = useRef({ questions: 0, deadline: 0 });
  // With a spec it changes the chart, without one it only asks what the chart says now. Either way
  // one answer is expected, and the timer starts afresh, so the time limit runs from the latest
  // question.
  const ask = (value?: SheetChartSpec) => {
    open.current.questions++;
    clearTimeout(open.current.deadline);
    open.current.deadline = window.setTimeout(onClose, ANSWERS_WITHIN_MS);
    const command: ToolbarAction = { command: 'updateSheetChart', target: edit.selector };
    send(value ? { ...command, value: JSON.stringify(value) } : command);
  };
  // Answers are counted, not matched to their questions. After three quick keystrokes the first
  // two answers only lower the count from 3 to 1; the third brings it to 0 and is shown. Showing
  // an earlier one would take back letters typed since.
  const take = useEffectEvent((next: SheetChartEdit) => {
    // A report that nobody asked for finds the count at 0. It must not go below, or the next
    // question would seem answered at once.
    open.current.questions = Math.max(0, open.current.questions - 1);
    if (open.current.questions) return;
    clearTimeout(open.current.deadline);
    setSpec(next.spec);
  });
  // An effect event, so the listeners below, registered once, still use the latest `edit`, `send`
  // and `onClose`.
  const askAgain = useEffectEvent(() => ask());
  useEffect(() => {
    const { current } = open;
    // An undo, or a new row in the sheet, changes the chart as well.
    const stops = [
      onFrameReport('undo-state', () => askAgain()),
      onFrameReport('sheet-chart:edit', (next) => take(next)),
    ];
    // The timer has to go with the listeners, or it would call `onClose` after the panel has gone.
    return () => {
      for (const stop of stops) stop();
      clearTimeout(current.deadline);
    };
  }, []);
  return {
    spec,
    // The whole spec is sent, not just the changed part, and it is shown before the frame has
    // answered.
    change(part: Partial<SheetChartSpec>) {
      const next = { ...spec, ...part };
      setSpec(next);
      ask(next);
    },
  };
}

/**
 * The time the frame has to answer the latest question before its chart counts as gone.
 */
const ANSWERS_WITHIN_MS = 3000;
