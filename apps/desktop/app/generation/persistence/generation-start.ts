// When the generation of a file began, kept for the tab so that it outlasts a reload.

export const START_KEY = 'lx_ai_gen_start';

/** The newest run counts: an earlier one may have ended where this window didn't see it. */
export function beginAiGen(filePath: string, at = Date.now()): void {
  keep({ ...starts(), [filePath]: at });
}

export function readAiGenStart(filePath: string): number | undefined {
  const at = starts()[filePath];
  return typeof at === 'number' && at > 0 ? at : undefined;
}

export function clearAiGenStart(filePath: string): void {
  const { [filePath]: _, ...others } = starts();
  keep(others);
}

function starts(): Record<string, unknown> {
  try {
    return { ...JSON.parse(sessionStorage.getItem(START_KEY) ?? '{}') };
  } catch {
    return {};
  }
}

function keep(record: Record<string, unknown>): void {
  try {
    sessionStorage.setItem(START_KEY, JSON.stringify(record));
  } catch {
    // A wait is then counted from the reload.
  }
}
