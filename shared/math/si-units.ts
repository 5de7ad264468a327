/**
 * Numbers with units as papers write them (`\SI{3}{\metre\per\second}`), said in the converter's own command for them
 * (`\pu{3 m/s}`).
 */

import { oneLine } from '../text/one-line.ts';

/** TeX without such macros comes back as it is. */
export function siunitxToPu(tex: string): string {
  // The `\b` keeps longer names out: `\sin x` begins with `\si` but has no word end there, so it
  // comes back untouched.
  if (!/\\(?:SI|si|qty|unit|num|ang|SIrange|qtyrange)\b/.test(tex)) return tex;
  const quantity = (number: string, unit: string) => `\\pu{${numberText(number)} ${siUnitText(unit)}}`;
  // A name must be followed by blanks, a bracket or a brace, so `\SI` can't take the beginning of
  // `\SIrange`. In a range only the second number carries the unit: `\SIrange{1}{5}{\metre}`
  // becomes `\pu{1}\text{–}\pu{5 m}`.
  return tex
    .replace(RANGE, (_, from, to, unit) => `\\pu{${numberText(from)}}\\text{–}${quantity(to, unit)}`)
    .replace(QUANTITY, (_, number, unit) => quantity(number, unit))
    .replace(UNIT, (_, unit) => `\\pu{${siUnitText(unit)}}`)
    .replace(NUMBER, (_, number) => `\\pu{${numberText(number)}}`)
    .replace(ANGLE, (_, angle: string) => `${angle.trim()}^\\circ`);
}

/** `\kilo\metre\per\square\second` is "km/s^2". A macro that names no unit stays. */
export function siUnitText(unit: string): string {
  // The steps build on each other. `\square\second` must become `\second^2` while its base is
  // still a macro; then `\per` gives `\kilo\metre/\second^2`, and the lookup of names comes last
  // and gives `km/s^2`. Looked up first, the base would be a bare `s`, which the first pattern
  // doesn't match.
  return oneLine(
    unit
      .replace(/\\(square|cubic)\s*(\\[A-Za-z]+)/g, (_, power, base) => `${base}^${power === 'square' ? 2 : 3}`)
      .replace(/\\squared\b/g, '^2')
      .replace(/\\cubed\b/g, '^3')
      .replace(/\\tothe\s*\{([^{}]*)\}/g, '^{$1}')
      .replace(/\\per\b\s*/g, '/')
      .replace(
        /\\([A-Za-z]+)/g,
        (macro, name) => SI_PREFIX.get(name) ?? SI_UNIT.get(name) ?? shortUnit(name) ?? macro,
      ),
  );
}

/**
 * Asked only after both tables of full names. `um` splits into `u` and `m` and gives `µm`; `kohm`
 * gives `kΩ`; for any other name both parts are undefined.
 */
function shortUnit(name: string): string | undefined {
  const [, prefix, unit] = SHORT_UNIT.exec(name) ?? [];
  return unit && prefix!.replace('u', 'µ') + unit.replace('ohm', 'Ω');
}

const SI_PREFIX =
  symbols(`yocto y, zepto z, atto a, femto f, pico p, nano n, micro µ, milli m, centi c, deci d, deca da,
  deka da, hecto h, kilo k, mega M, giga G, tera T, peta P, exa E, zetta Z, yotta Y`);

/**
 * Percent keeps its backslash because a bare `%` would begin a TeX comment.
 */
const SI_UNIT =
  symbols(`metre m, meter m, gram g, kilogram kg, second s, ampere A, kelvin K, mole mol, candela cd,
  hertz Hz, newton N, pascal Pa, joule J, watt W, coulomb C, volt V, farad F, ohm Ω, siemens S, weber Wb, tesla T, henry H,
  lumen lm, lux lx, becquerel Bq, gray Gy, sievert Sv, katal kat, radian rad, steradian sr, celsius °C, degreeCelsius °C,
  degree °, minute min, hour h, day d, litre L, liter L, tonne t, hectare ha, bar bar, electronvolt eV, dalton Da,
  angstrom Å, decibel dB, astronomicalunit au, byte B, bit bit, percent \\%`);

/** Written as they are read: `\km`, `\um`, `\kohm`. */
const SHORT_UNIT = /^([fpnumcdhkMGT]?)(m|g|s|h|A|V|Wh?|J|N|Pa|Hz|K|mol|l|L|F|C|T|H|eV|B|t|bar|dB|ohm)$/;

/** A group in braces, with groups one level deep in it. */
const ARGUMENT = String.raw`\s*\{((?:[^{}]|\{[^{}]*\})*)\}`;
/**
 * Captures nothing, so options are dropped and the arguments keep their positions in the
 * callbacks.
 */
const OPTIONS = String.raw`(?:\s*\[[^\]]*\])?`;

const RANGE = macroCall('SIrange|qtyrange', ARGUMENT.repeat(3));
const QUANTITY = macroCall('SI|qty', OPTIONS + ARGUMENT.repeat(2));
const UNIT = macroCall('si|unit', OPTIONS + ARGUMENT);
const NUMBER = macroCall('num', OPTIONS + ARGUMENT);
const ANGLE = macroCall('ang', OPTIONS + ARGUMENT);

function macroCall(names: string, rest: string): RegExp {
  return new RegExp(String.raw`\\(?:${names})${rest}`, 'g');
}

/**
 * A blank separates the number from its unit in `\pu`, so the number itself must hold none: `3 x
 * 10^8` becomes `3*10^8`.
 */
function numberText(number: string): string {
  return number.replace(/\s+/g, '').replace(/x/gi, '*');
}

/**
 * Entries are parted by a comma and white space, so a list may run over several lines. Each needs
 * exactly one blank between name and symbol.
 */
function symbols(list: string): Map<string, string> {
  return new Map(list.split(/,\s+/).map((entry) => entry.split(' ') as [string, string]));
}
