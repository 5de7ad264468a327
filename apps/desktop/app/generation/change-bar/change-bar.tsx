// Floats over the page: one line in which a person asks Vyr for a change of all of it, or of the part that is selected.
import { ArrowUp, X } from 'lucide-react';
import { type FocusEvent, type ReactNode, useRef } from 'react';
import type { AiTarget } from '#shared/frame/frame-channels.ts';
import { tellWhenFull } from '../../core/form/full-field.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { liftsToasts } from '../../core/kit/place/toast-obstacle.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useHeldCount } from './ask-attach.tsx';
import { useBarBox } from './placement.ts';
import { type BarField, BURST, PAGE_EDIT_CALL, selectionEditCallId, useBarField } from './sending.ts';
import { TabHint, useTightHint } from './typed-phrases.tsx';
import './change-bar.css';

export interface ChangeBarProps {
  filePath: string;
  /** What could be asked, for the field to type out. */
  phrases: readonly string[];
  /** Vyr is at work. */
  isBusy: boolean;
  onSubmit(prompt: string): void;
  onTyped?(): void;
  onTabAsk?(phrase: string): void;
  /** The control for materials that the request is about. */
  attach?: ReactNode;
}

export interface PageChangeBarProps extends ChangeBarProps {
  /** The part of the page that the next request is about. */
  aimed: Pick<AiTarget, 'kind' | 'label'> | null;
  onSubmitTarget?(prompt: string): void;
  /** The next request is about the whole page after all. */
  onUnaim(): void;
}

export function PageChangeBar(props: PageChangeBarProps): ReactNode {
  const { aimed, onSubmit, onSubmitTarget, onUnaim } = props;
  const { t } = useTranslation();
  const column = useRef<HTMLDivElement>(null);
  const box = useBarBox(column);
  const isAimed = aimed !== null && onSubmitTarget !== undefined;
  const field = useBarField({
    ...props,
    callId: isAimed ? selectionEditCallId : () => PAGE_EDIT_CALL,
    submit: isAimed ? onSubmitTarget : onSubmit,
    isDirect: isAimed,
  });
  const held = useHeldCount();
  const isOpen = field.isFocused || field.value !== '' || isAimed || held > 0;
  const place =
    box && (isAimed ? { left: box.wideLeft, width: box.wideWidth } : { left: box.left, width: box.width });
  return (
    <div ref={column} className="pcb-column">
      {place && (
        <div className="pcb" style={place} data-narrow={box?.narrow || undefined}>
          <div
            // It comes back after Vyr’s work, together with the notice about that.
            ref={liftsToasts}
            className="pcb-box"
            data-open={isOpen || undefined}
            data-aimed={isAimed || undefined}
            data-lx-floats="page-change-bar"
            data-guide="ask-vyr"
            data-toast-avoid=""
            data-testid="page-change-bar"
            onBlur={(event) => leaveBar(event, field)}
            onClick={() => field.input.current?.focus()}
          >
            <Sparkle isWorking={props.isBusy || field.isSending} />
            {isAimed && (
              <span className="pcb-aim" title={aimed.label}>
                <span>{aimed.label}</span>
                <IconButton
                  label={t('pageChange.unaim')}
                  // The page keeps its selection, and the field the keyboard.
                  onMouseDown={(event) => event.preventDefault()}
                  onClick={onUnaim}
                >
                  <X size={13} aria-hidden="true" />
                </IconButton>
              </span>
            )}
            <BarLine
              field={field}
              label={t(isAimed ? 'pageChange.askPart' : 'pageChange.ask')}
              isOpen={isOpen}
            />
            {isOpen && props.attach}
            {isOpen && <SendArrow field={field} />}
          </div>
        </div>
      )}
    </div>
  );
}

/** The keyboard may go from the field to a button beside it. */
export function leaveBar({ currentTarget, relatedTarget }: FocusEvent, field: BarField): void {
  if (!currentTarget.contains(relatedTarget as Node | null)) field.setFocused(false);
}

export function Sparkle({ size = 16, isWorking }: { size?: number; isWorking: boolean }): ReactNode {
  return <AiMark size={size} tone="brand" state={isWorking ? 'working' : 'idle'} />;
}

const MOST_CHARS = 4000;

/** The field, with what could be asked behind it. */
export function BarLine({
  field,
  label,
  isOpen,
}: {
  field: BarField;
  label: string;
  isOpen: boolean;
}): ReactNode {
  const { t } = useTranslation();
  const { value, typed } = field;
  const { hint, isTight } = useTightHint(typed);
  // It is taken by Tab, which a phone's keys don't have.
  const isTouched = matchMedia('(pointer: coarse)').matches;
  const isTyped = !isTouched && field.isFocused && !value && typed.shown !== '';
  return (
    <span className="pcb-line">
      <input
        ref={field.input}
        dir="auto"
        value={value}
        placeholder={isTyped ? '' : isOpen ? label : t('pageChange.short')}
        aria-label={label}
        aria-description={isTyped ? typed.current : undefined}
        autoComplete="off"
        maxLength={MOST_CHARS}
        onChange={({ target }) => {
          // In one line, nobody sees the end of a long text.
          tellWhenFull(value, target.value, MOST_CHARS);
          field.setValue(target.value);
        }}
        onFocus={() => field.setFocused(true)}
        onKeyDown={field.onKeyDown}
        onKeyUp={(event) => event.stopPropagation()}
      />
      {isTyped && (
        <span ref={hint} className="pcb-typed" aria-hidden="true">
          <span>{typed.shown}</span>
          <TabHint keyOnly={isTight} />
        </span>
      )}
    </span>
  );
}

export function SendArrow({ field }: { field: BarField }): ReactNode {
  const { t } = useTranslation();
  return (
    <span className="pcb-send">
      <IconButton
        look="primary"
        label={t('pageChange.send')}
        disabled={!field.value.trim()}
        onClick={(event) => {
          event.stopPropagation();
          field.send();
        }}
      >
        <ArrowUp size={16} aria-hidden="true" />
      </IconButton>
      {field.burst > 0 && (
        <span key={field.burst} className="pcb-burst" aria-hidden="true">
          {BURST.map(({ x, y }) => (
            <i key={x} style={{ '--x': `${x}px`, '--y': `${y}px` } as React.CSSProperties} />
          ))}
        </span>
      )}
    </span>
  );
}
