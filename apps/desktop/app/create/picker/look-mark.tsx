// A small mark of how a design looks now: its colour, and its letters, which roll when they change.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { KitThemeOptions, ThemeChoice } from '#shared/service/designs.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { ensureFontFamilyLoaded } from '../../core/kit/type/font-loading.ts';
import { familiesOf } from '../kits/font-faces.ts';
import { fillOf } from '../kits/kit-customize.tsx';
import './picker.css';

export function LookMark(props: {
  options: KitThemeOptions;
  choice: ThemeChoice | undefined;
  memo?: string;
}): ReactNode {
  const { options, choice = {}, memo } = props;
  const { colour: wanted = 'default', font: letters = 'default' } = choice;
  const colour = options.colours.find(({ id }) => id === wanted);
  const font = options.fonts.find(({ id }) => id === letters) ?? options.fonts[0];
  const own = !colour && wanted.startsWith('#') ? wanted : null;
  const fill = own ?? ((colour ?? options.colours[0]) ? fillOf((colour ?? options.colours[0])!) : undefined);
  // The options are asked for together once a person changes a design; its mark is there before.
  const family = font && font.query !== '' ? font.display : '';
  useEffect(() => {
    if (!isLocalContext()) ensureFontFamilyLoaded(family);
  }, [family]);
  return (
    <span className="tk-look" aria-hidden="true">
      <i style={{ background: fill }} />
      {font && <RollingAa font={font.id} display={familiesOf(font)} memo={memo} />}
    </span>
  );
}

/** What was last shown under each key. */
const shownLast = new Map<string, string>();

/** `display` are families as CSS has them. With `memo`, it knows what it showed before it went. */
export function RollingAa(props: {
  font: string;
  display: string;
  className?: string;
  memo?: string;
}): ReactNode {
  const { font, display, className = '', memo } = props;
  const [first] = useState(() => (memo ? shownLast.get(memo) : undefined) ?? font);
  const hasRolled = useRef(false);
  hasRolled.current ||= font !== first;
  useEffect(() => {
    if (memo) shownLast.set(memo, font);
  }, [memo, font]);
  return (
    <b
      key={font}
      className={`tk-aa ${className}`.trim()}
      data-roll={hasRolled.current ? '1' : '0'}
      style={{ fontFamily: display }}
    >
      Aa
    </b>
  );
}
