// Reads a function of x as people and models write it: "2x", "y = -x^2 + 3", "sin 2x / x", "|x - 1|". It is read by the
// rules of this small language and never run as a script.

export type Curve = (x: number) => number;

/** Nothing when it can't be read. */
export function compileExpr(text: string): Curve | undefined {
  // "x₁" is no function of x, and would read "x1".
  if (text.length > MAX_LENGTH || /x[₀-₉]/i.test(text)) return undefined;
  // The order matters. Raised characters are rewritten while they can still be told from ordinary
  // ones, before normalize flattens them: "x⁻²" becomes "x^(-2)". A raised x or n gets brackets,
  // so "e²ˣ" becomes "e^(2x)" and not "e^2x", which would read as (e^2)·x. Lower case comes before
  // the patterns for "f(x) =" and "math.", which only know small letters.
  const body = text
    .replace(RAISED_MINUS, (_, digits: string) => `^(-${digits.normalize('NFKC')})`)
    .replace(/\^\{([^{}]*)\}/g, '^($1)')
    .replace(RAISED, (raised) => (/[ˣⁿ]/.test(raised) ? `^(${raised})` : `^${raised}`))
    .normalize('NFKC')
    .toLowerCase()
    .replace(/^\s*(?:y|[a-z]\s*\(\s*x\s*\))\s*=/, '')
    .replace(/\bmath\./g, '')
    // "0,5x", but "max(0,5)"
    .replace(/^(?!.*[a-z]{2}\s*\([^()]*,).*$/s, (all) => all.replace(/(\d),(?=\d)/g, '$1.'));
  const tokens = body.match(TOKENS) ?? [];
  // match skips characters that no token covers, so the tokens are put together again and
  // compared: "2#x" gives "2x" and is refused. An empty text passes here and fails in the reader.
  if (tokens.join('') !== body.replace(/\s+/g, '')) return undefined;
  try {
    const reader = new Reader(tokens);
    const curve = reader.sum();
    // A curve followed by leftover tokens is refused, as with "x)", where the sum ends before the
    // bracket.
    return reader.isAtEnd ? curve : undefined;
  } catch (error) {
    if (error instanceof Unreadable) return undefined;
    throw error;
  }
}

const MAX_LENGTH = 300;
/** "sin⁻¹" is no power, and stays unread. */
const RAISED_MINUS = /(?<=[x)\d]\s*)⁻([⁰¹²³⁴-⁹]+)/gi;
/** Normalised, "x²" would read "x2". */
const RAISED = /[⁰¹²³⁴-⁹ˣⁿ]+/g;
/**
 * The order of the alternatives counts: log10 and log2 stand before the run of letters, which
 * would leave their digits behind, and ** before the single signs. "2e3" is one number, 2000, but
 * "2e" is 2 times e.
 */
const TOKENS = /\d+(?:\.\d*)?(?:e[+-]?\d+)?|\.\d+|log10|log2|[a-z]+|π|√|\*\*|[-+*/^()|,·×÷−⋅]/g;

/**
 * Angles are in radians, and log is to base 10. The declared number of parameters of each entry is
 * what call checks the arguments against.
 */
const FUNCTIONS: Record<string, (...values: number[]) => number> = {
  sin: Math.sin,
  cos: Math.cos,
  tan: Math.tan,
  cot: (x) => 1 / Math.tan(x),
  sec: (x) => 1 / Math.cos(x),
  csc: (x) => 1 / Math.sin(x),
  asin: Math.asin,
  acos: Math.acos,
  atan: Math.atan,
  arcsin: Math.asin,
  arccos: Math.acos,
  arctan: Math.atan,
  sinh: Math.sinh,
  cosh: Math.cosh,
  tanh: Math.tanh,
  exp: Math.exp,
  ln: Math.log,
  log: Math.log10,
  log10: Math.log10,
  log2: Math.log2,
  sqrt: Math.sqrt,
  '√': Math.sqrt,
  cbrt: Math.cbrt,
  abs: Math.abs,
  sign: Math.sign,
  floor: Math.floor,
  ceil: Math.ceil,
  round: Math.round,
  min: Math.min,
  max: Math.max,
  // Goes through the same power as "^", so pow(-8, 1/3) is -2 as well.
  pow: (base, exponent) => power(base, exponent),
};

const CONSTANTS: Record<string, number> = { pi: Math.PI, π: Math.PI, e: Math.E };

class Unreadable extends Error {}

/**
 * Descends from sum through product, signed and power to value, which returns to sum inside
 * brackets and bars. Tokens are read once, from left to right without going back, and what comes
 * out is a nest of functions that can be called for many x. A reader serves one text, and after an
 * error its counters are no longer right.
 */
class Reader {
  private at = 0;
  private depth = 0;
  /** Inside bars a further bar closes them. */
  private bars = 0;
  private readonly tokens: string[];

  constructor(tokens: string[]) {
    this.tokens = tokens;
  }

  get isAtEnd(): boolean {
    return this.at === this.tokens.length;
  }

  sum(): Curve {
    let left = this.product();
    for (;;) {
      // first holds the present function, because left is reassigned; a closure over left would
      // call itself without end. Grouping is from the left: 5-2-1 is 2.
      const [first, sign] = [left, this.take('+', '-', '−')];
      if (!sign) return left;
      const second = this.product();
      left = sign === '+' ? (x) => first(x) + second(x) : (x) => first(x) - second(x);
    }
  }

  private product(): Curve {
    let left = this.signed();
    for (;;) {
      const first = left;
      const sign = this.take('*', '·', '×', '⋅', '/', '÷');
      if (!sign && !this.startsFactor()) return left;
      // A sign may follow "*" or "/", as in "2*-x". Factors without a sign between them rank like
      // "*", so "1/2x" is (1/2)·x, which is 2 at x = 4.
      const second = sign ? this.signed() : this.power();
      left = sign === '/' || sign === '÷' ? (x) => first(x) / second(x) : (x) => first(x) * second(x);
    }
  }

  /** The minus comes after the power: -x^2 is -(x^2). */
  private signed(): Curve {
    const sign = this.take('-', '−', '+');
    if (!sign) return this.power();
    const value = this.nested(() => this.signed());
    return sign === '+' ? value : (x) => -value(x);
  }

  /** From the right: 2^3^2 is 2^9. */
  private power(): Curve {
    const base = this.value();
    if (!this.take('^', '**')) return base;
    // Reading the exponent through signed allows "2^-3", which is 0.125, and leads back here for a
    // further "^".
    const exponent = this.nested(() => this.signed());
    return (x) => power(base(x), exponent(x));
  }

  private value(): Curve {
    const token = this.tokens[this.at++];
    if (token === undefined) throw new Unreadable();
    if (/^[\d.]/.test(token)) {
      const number = Number(token);
      return () => number;
    }
    if (token === 'x') return (x) => x;
    if (Object.hasOwn(CONSTANTS, token)) return () => CONSTANTS[token]!;
    if (token === '(') {
      // Brackets begin a fresh count of bars. In "|(2|x|)|" the bar after the 2 would otherwise be
      // taken for the closing one, and the text would be refused.
      const bars = this.bars;
      this.bars = 0;
      const inner = this.nested(() => this.sum());
      this.bars = bars;
      this.need(')');
      return inner;
    }
    if (token === '|') {
      this.bars++;
      const inner = this.nested(() => this.sum());
      this.bars--;
      this.need('|');
      return (x) => Math.abs(inner(x));
    }
    if (Object.hasOwn(FUNCTIONS, token)) return this.call(token);
    throw new Unreadable();
  }

  /** "sin(x)", and "sin 2x" as it is written by hand. "sin^2(x)" is the square of the sine. */
  private call(name: string): Curve {
    const run = FUNCTIONS[name]!;
    // Only a single value is read as the exponent, so in "sin^2 x" the x is left for the argument.
    // A minus is no value, so "sin^-1(x)" is refused.
    const exponent = this.take('^', '**') ? this.nested(() => this.value()) : undefined;
    const values = this.take('(') ? this.listed() : [this.nested(() => this.argument())];
    // "sin(x, 2)" and "pow(x)" are refused here; min and max take one or more values.
    if (run.length && values.length !== run.length && name !== 'min' && name !== 'max') throw new Unreadable();
    const value: Curve = (x) => run(...values.map((one) => one(x)));
    return exponent ? (x) => power(value(x), exponent(x)) : value;
  }

  private listed(): Curve[] {
    const bars = this.bars;
    this.bars = 0;
    const values = [this.nested(() => this.sum())];
    while (this.take(',')) values.push(this.nested(() => this.sum()));
    this.bars = bars;
    this.need(')');
    return values;
  }

  /**
   * Takes factors up to the next operator or function name: "sin 2x / x" is sin(2x)/x, and "sin x
   * cos x" is a product of two calls.
   */
  private argument(): Curve {
    let left = this.power();
    while (this.startsFactor() && !Object.hasOwn(FUNCTIONS, this.tokens[this.at]!)) {
      const [first, second] = [left, this.power()];
      left = (x) => first(x) * second(x);
    }
    return left;
  }

  /** Whether a factor follows without a sign, as in "2x" and "(x+1)(x-1)". */
  private startsFactor(): boolean {
    const token = this.tokens[this.at];
    if (token === undefined || token === ')' || token === ',') return false;
    // With bars open, a bar can only close them, so it starts no factor.
    return token === '|' ? this.bars === 0 : /^[\d.a-zπ√(]/.test(token);
  }

  private nested(read: () => Curve): Curve {
    // Limits how deep brackets, signs, exponents and arguments may nest, so that a text such as a
    // long row of "(" is refused before the recursion goes further.
    if (++this.depth > 60) throw new Unreadable();
    const curve = read();
    this.depth--;
    return curve;
  }

  private take(...tokens: string[]): string | undefined {
    const token = this.tokens[this.at];
    if (token === undefined || !tokens.includes(token)) return undefined;
    this.at++;
    return token;
  }

  private need(token: string): void {
    if (!this.take(token)) throw new Unreadable();
  }
}

/** Odd roots of negative numbers exist, too: (-8)^(1/3) is -2. */
function power(base: number, exponent: number): number {
  // For 1/3 the root is 3, and -(8^(1/3)) gives -2, where ** alone gives NaN. The tolerance
  // absorbs rounding in 1/exponent. For 2/3 the value 1.5 is no whole number, so a negative base
  // still gives NaN.
  const root = Math.round(1 / exponent);
  if (base < 0 && root % 2 !== 0 && Math.abs(1 / exponent - root) < 1e-9 && Math.abs(root) > 1) {
    return -((-base) ** exponent);
  }
  return base ** exponent;
}
