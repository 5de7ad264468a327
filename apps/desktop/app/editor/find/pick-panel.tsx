// A panel over the screen with a field and what was found for it. The arrows choose, Enter takes, Escape leaves.
import { Fragment, type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import { chooseByEnter } from '../view/typed-after-enter.ts';
import { Magnifier } from './find-glyphs.tsx';
import './find.css';

export interface PickPanelProps<Item> {
  label: string;
  placeholder: string;
  find(query: string): Item[];
  keyOf(item: Item): string;
  row(item: Item, query: string): ReactNode;
  /** The name of the part of the list that an item belongs to; it stands above the first of them. */
  partOf?(item: Item): string;
  /** What stands there when nothing was found; an empty query may have nothing to show, too. */
  empty(query: string): string;
  onPick(item: Item): void;
  onClose(): void;
  testId: string;
}

export function PickPanel<Item>(props: PickPanelProps<Item>): ReactNode {
  const { label, placeholder, keyOf, onPick, onClose, testId, partOf = () => '' } = props;
  const panel = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const id = useId();
  const [query, setQuery] = useState('');
  const [chosen, setChosen] = useState(0);
  const items = props.find(query);
  const current = Math.min(chosen, items.length - 1);
  useKeyboardReturn();
  useDialogA11y(panel, { onClose, initialFocusRef: field });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice may lie out of sight.
  useEffect(() => {
    list.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [current]);

  /** Enter was pressed before the first was there: a page that loads knows its commands a moment later. */
  const isAwaited = useRef(false);
  const pick = (item: Item | undefined) => {
    isAwaited.current = item === undefined;
    if (item === undefined) return;
    onClose();
    onPick(item);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what arrives is taken.
  useEffect(() => {
    if (isAwaited.current) pick(items[0]);
  }, [items.length]);
  /** Of what is found by then. */
  const pickCurrent = useRef(() => {});
  pickCurrent.current = () => pick(items[current]);
  /** Nothing could be found yet: what is typed after the Enter waits with it. */
  const tellFound = useRef<(isFound: boolean) => void>(undefined);
  useEffect(() => {
    if (items.length) tellFound.current?.(true);
  }, [items.length]);
  useEffect(() => () => tellFound.current?.(false), []);
  const choose = () => {
    const isHere = items.length > 0 || props.find('').length > 0;
    const found = isHere
      ? undefined
      : new Promise<boolean>((tell) => {
          tellFound.current = tell;
        });
    chooseByEnter(() => pickCurrent.current(), found);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const next = { ArrowDown: current + 1, ArrowUp: current - 1 + items.length }[event.key];
    if (next !== undefined && items.length) setChosen(next % items.length);
    else if (event.key === 'Enter') choose();
    else return;
    event.preventDefault();
  };

  return createPortal(
    <div className="qo-veil" onPointerDown={(event) => event.target === event.currentTarget && onClose()}>
      <div
        ref={panel}
        className="qo-panel"
        role="dialog"
        aria-modal="true"
        aria-label={label}
        data-testid={testId}
      >
        <div className="qo-search">
          <Magnifier />
          <input
            ref={field}
            role="combobox"
            aria-expanded={items.length > 0}
            aria-controls={id}
            aria-activedescendant={items[current] ? `${id}-${current}` : undefined}
            aria-label={placeholder}
            placeholder={placeholder}
            autoComplete="off"
            spellCheck={false}
            value={query}
            onChange={(event) => {
              isAwaited.current = false;
              setQuery(event.target.value);
              setChosen(0);
            }}
            onKeyDown={onKeyDown}
          />
        </div>
        {items.length ? (
          <div ref={list} id={id} className="qo-list" role="listbox" tabIndex={-1} aria-label={label}>
            {items.map((item, index) => (
              <Fragment key={keyOf(item)}>
                {props.partOf && (index === 0 || partOf(items[index - 1]!) !== partOf(item)) && (
                  <div className="qo-part" role="presentation">
                    {partOf(item)}
                  </div>
                )}
                <div
                  id={`${id}-${index}`}
                  className="qo-row"
                  role="option"
                  tabIndex={-1}
                  aria-selected={index === current}
                  onClick={() => pick(item)}
                >
                  {props.row(item, query.trim())}
                </div>
              </Fragment>
            ))}
          </div>
        ) : (
          <p className="qo-empty" role="status">
            {props.empty(query.trim())}
          </p>
        )}
      </div>
    </div>,
    document.body,
  );
}
