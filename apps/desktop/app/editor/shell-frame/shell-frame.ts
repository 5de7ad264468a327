// The floating frame of the shell: a canvas on which the page's sheet lies. It assembles itself once in a page load, the
// first time that it shows.
import { useLayoutEffect, useState } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import './shell-frame.css';

/** Until the last piece has come to rest. */
const ASSEMBLE_MS = 720;

let assembledThisLoad = false;

/** The attributes of the app's root element. */
export function useShellFrame(on: boolean): { root: Record<`data-${string}`, string> } {
  const [isAssembling, setAssembling] = useState(() => on && mayAssemble());
  useLayoutEffect(() => {
    if (!on) return;
    if (mayAssemble()) setAssembling(true);
    assembledThisLoad = true;
  }, [on]);
  useLayoutEffect(() => {
    if (!isAssembling) return;
    const timer = setTimeout(() => setAssembling(false), ASSEMBLE_MS);
    return () => clearTimeout(timer);
  }, [isAssembling]);
  if (!on) return { root: {} };
  return { root: { 'data-lx-shell': 'float', ...(isAssembling && { 'data-shell-assemble': '' }) } };
}

function mayAssemble(): boolean {
  return !assembledThisLoad && !prefersReducedMotion();
}
