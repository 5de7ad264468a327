// Whether the auto-loop is offered: on quizzes that are open in this window, unless somebody has switched it off.
import type { ResponsesReading } from '../screen/reading.ts';

const STORAGE_KEY = 'lx.responsesAutoLoop';

export function autoLoopEnabled(): boolean {
  try {
    const flag = (window as { __RESPONSES_AUTO_LOOP__?: unknown }).__RESPONSES_AUTO_LOOP__;
    if (typeof flag === 'boolean') return flag;
    const asked = new URLSearchParams(location.search).get('autoLoop');
    if (asked === '0' || asked === '1') return asked === '1';
    return localStorage.getItem(STORAGE_KEY) !== '0';
  } catch {
    return true;
  }
}

export function isLoopOffered({ facts, host }: ResponsesReading): boolean {
  return facts.hasQuizzes && !facts.isLocal && Boolean(host.loopPage) && autoLoopEnabled();
}
