// Formulas as the equations of office programs.
import { xmlEscape } from '#shared/exports/xml-escape.ts';

/** Never fails: what can't be read becomes its text. `runProps` is markup that each run carries beside its own style. */
export function mathmlToOmml(mathml: string, display = false, { runProps = '' } = {}): string {
  const text = xmlEscape(mathml.replace(/<[^>]*>/g, '').trim());
  const math = `<m:oMath><m:r><m:rPr><m:sty m:val="p"/></m:rPr>${runProps}<m:t>${text}</m:t></m:r></m:oMath>`;
  return display ? `<m:oMathPara>${math}</m:oMathPara>` : math;
}
