// CEILING and FLOOR in workbooks of Excel. There the sign of the step says which way a negative number goes; here, as in ODS
// files, a third argument does:
//
//   CEILING(A1,-2)    CEILING(A1,-2,1)       CEILING(A1,B1)    CEILING(A1,B1,B1<0)

/** For a formula that is written with commas, as files have it. */
export function fromExcelRounding(formula: string): string {
  return rewritten(formula, (name, args, isMath) => {
    const [number = '', step = ''] = args;
    if (isMath || args.length !== 2 || isPositive(step)) return `${name}(${args.join(',')})`;
    return `${name}(${number},${step},${signOf(step)})`;
  });
}

/** Excel has other functions for what its CEILING and FLOOR can't say. */
export function toExcelRounding(formula: string): string {
  return rewritten(formula, (name, args) => {
    const [number = '', step = '', byAmount] = args;
    const isExcels = byAmount === undefined ? isPositive(step) : byAmount.trim() === signOf(step);
    return isExcels ? `${name}(${number},${step})` : `_xlfn.${name}.MATH(${args.join(',')})`;
  });
}

function signOf(step: string): string {
  return /^\s*-[\d.\s]+$/.test(step) ? '1' : `${step.trim()}<0`;
}

function isPositive(step: string): boolean {
  return /^\s*[\d.]+\s*$/.test(step);
}

type Rewrite = (name: string, args: string[], isMath: boolean) => string;

const CALL = /(?<![\w.])(CEILING|FLOOR)(\.MATH)?\s*\(/iy;

/** Also the calls within each other's arguments; not what a text in quotes says. */
function rewritten(formula: string, rewrite: Rewrite): string {
  let result = '';
  for (let at = 0; at < formula.length; ) {
    CALL.lastIndex = at;
    const [call, name = '', math] = CALL.exec(formula) ?? [];
    const args = call === undefined ? null : argsAt(formula, at + call.length);
    const end = args?.end ?? behindText(formula, at);
    result += args
      ? rewrite(
          name,
          args.texts.map((arg) => rewritten(arg, rewrite)),
          math !== undefined,
        )
      : formula.slice(at, end);
    at = end;
  }
  return result;
}

/** Null when the call never ends. */
function argsAt(formula: string, from: number): { texts: string[]; end: number } | null {
  const texts: string[] = [];
  let [depth, start] = [0, from];
  for (let at = from; at < formula.length; at = behindText(formula, at)) {
    const sign = formula[at]!;
    if (sign === '(' || sign === '{') depth++;
    const isEnd = sign === ')' && depth === 0;
    if (isEnd || (sign === ',' && depth === 0)) {
      texts.push(formula.slice(start, at));
      start = at + 1;
    }
    if (isEnd) return { texts, end: start };
    if (sign === ')' || sign === '}') depth--;
  }
  return null;
}

/** One character on, or past the text in quotes that begins there. */
function behindText(formula: string, at: number): number {
  if (formula[at] !== '"') return at + 1;
  const end = formula.indexOf('"', at + 1);
  return end < 0 ? formula.length : end + 1;
}
