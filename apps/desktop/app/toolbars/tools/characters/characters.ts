// Characters that no keyboard has, by what people call them.
import type { CharacterCategory, NamedCharacter } from '../../../editor/aids/character-search.ts';

/**
 * Being a category as well, a group can be handed to the search just as it is, and the dialog
 * reads the same `chars` for its tab. The name is the key in `GROUPS`. It serves as the tab's
 * React key too, so a new group needs its own key there and a text for it in the translations.
 */
export interface CharacterGroup extends CharacterCategory {
  /** `characters.group.NAME` is its text. */
  name: string;
}

/** On each line a character, its name, and behind a semicolon what else people call it. */
const GROUPS = {
  punctuation: `
– en dash en dash range; short dash
— em dash em dash; long dash
\u2011 non-breaking hyphen hyphen nonbreaking
… horizontal ellipsis dots; three dots ...
‘ left single quotation mark; quote
’ right single quotation mark; quote apostrophe
‚ single low-9 quotation mark; quote
“ left double quotation mark; quote double quotes
” right double quotation mark; quote double quotes
„ double low-9 quotation mark; quote double quotes
‹ single left-pointing angle quotation mark; quote
› single right-pointing angle quotation mark; quote
« left-pointing double angle quotation mark; quote
» right-pointing double angle quotation mark; quote
· middle dot
• bullet bullet point; point
‣ triangular bullet
¡ inverted exclamation mark
¿ inverted question mark
† dagger
‡ double dagger
§ section sign paragraph law
¶ pilcrow sign paragraph
‰ per mille sign per thousand; permille promille
′ prime minutes feet
″ double prime seconds inches
‽ interrobang
⁂ asterism
※ reference mark
¦ broken bar
‾ overline
\u00a0 no-break space non-breaking space nbsp
\u2009 thin space narrow
\u200b zero width space break opportunity`,
  currency: `
€ euro sign euro
£ pound sign pound sterling
¥ yen sign yen yuan
$ dollar sign
¢ cent sign cent; cents
₹ indian rupee sign
₽ ruble sign
₩ won sign
₺ turkish lira sign
₴ hryvnia sign
₪ new sheqel sign
₫ dong sign
₱ peso sign
₦ naira sign
₿ bitcoin sign bitcoin
¤ currency sign
ƒ small letter f with hook florin guilder`,
  arrows: `
← leftwards arrow; left arrow <-
→ rightwards arrow; right arrow ->
↑ upwards arrow; up arrow
↓ downwards arrow; down arrow
↔ left right arrow
↕ up down arrow
↖ north west arrow
↗ north east arrow
↘ south east arrow
↙ south west arrow
⇐ leftwards double arrow
⇒ rightwards double arrow; =>
⇑ upwards double arrow
⇓ downwards double arrow
⇔ left right double arrow
⇕ up down double arrow
↩ leftwards arrow with hook
↪ rightwards arrow with hook
↻ clockwise open circle arrow
↺ anticlockwise open circle arrow
⟵ long leftwards arrow
⟶ long rightwards arrow
➔ heavy wide-headed rightwards arrow
➜ heavy round-tipped rightwards arrow
↦ rightwards arrow from bar
⤴ arrow pointing rightwards then curving upwards
⤵ arrow pointing rightwards then curving downwards
↵ downwards arrow with corner leftwards enter return
⇄ rightwards arrow over leftwards arrow
⇅ upwards arrow leftwards of downwards arrow`,
  maths: `
± plus-minus sign; plus minus +-
× multiplication sign times multiply
÷ division sign divide
− minus sign minus
≠ not equal to unequal; !=
≈ almost equal to about approximately; roughly
≡ identical to
≤ less-than or equal to; less than or equal <=
≥ greater-than or equal to; greater than or equal >=
≪ much less-than
≫ much greater-than
∞ infinity
√ square root root
∛ cube root
∑ n-ary summation
∏ n-ary product
∫ integral
∬ double integral
∮ contour integral
∂ partial differential
∇ nabla
∆ increment
∈ element of
∉ not an element of
∋ contains as member
⊂ subset of
⊃ superset of
⊆ subset of or equal to
⊇ superset of or equal to
∪ union
∩ intersection
∅ empty set empty set
∀ for all
∃ there exists
∄ there does not exist
∧ logical and
∨ logical or
¬ not sign
⊕ circled plus
⊗ circled times
⊥ up tack
∥ parallel to
∠ angle
∴ therefore
∵ because
∝ proportional to
∼ tilde operator
≅ approximately equal to
° degree sign degree temperature; degrees celsius
⋅ dot operator
ℕ double-struck capital n
ℤ double-struck capital z
ℚ double-struck capital q
ℝ double-struck capital r
ℂ double-struck capital c`,
  numbers: `
½ fraction one half half; 1/2
⅓ fraction one third; 1/3
⅔ fraction two thirds; 2/3
¼ fraction one quarter; 1/4
¾ fraction three quarters; 3/4
⅕ fraction one fifth
⅖ fraction two fifths
⅗ fraction three fifths
⅘ fraction four fifths
⅙ fraction one sixth
⅚ fraction five sixths
⅛ fraction one eighth
⅜ fraction three eighths
⅝ fraction five eighths
⅞ fraction seven eighths
⁰ superscript zero
¹ superscript one
² superscript two; squared
³ superscript three; cubed
⁴ superscript four
⁵ superscript five
⁶ superscript six
⁷ superscript seven
⁸ superscript eight
⁹ superscript nine
⁺ superscript plus sign
⁻ superscript minus
ⁿ superscript small letter n
₀ subscript zero
₁ subscript one
₂ subscript two
₃ subscript three
₄ subscript four
₅ subscript five
₆ subscript six
₇ subscript seven
₈ subscript eight
₉ subscript nine
Ⅰ roman numeral one
Ⅱ roman numeral two
Ⅲ roman numeral three
Ⅳ roman numeral four
Ⅴ roman numeral five
Ⅵ roman numeral six
Ⅶ roman numeral seven
Ⅷ roman numeral eight
Ⅸ roman numeral nine
Ⅹ roman numeral ten
№ numero sign number`,
  greek: `
Α greek capital letter alpha
Β greek capital letter beta
Γ greek capital letter gamma
Δ greek capital letter delta
Ε greek capital letter epsilon
Ζ greek capital letter zeta
Η greek capital letter eta
Θ greek capital letter theta
Ι greek capital letter iota
Κ greek capital letter kappa
Λ greek capital letter lamda
Μ greek capital letter mu
Ν greek capital letter nu
Ξ greek capital letter xi
Ο greek capital letter omicron
Π greek capital letter pi
Ρ greek capital letter rho
Σ greek capital letter sigma
Τ greek capital letter tau
Υ greek capital letter upsilon
Φ greek capital letter phi
Χ greek capital letter chi
Ψ greek capital letter psi
Ω greek capital letter omega; ohm
α greek small letter alpha
β greek small letter beta
γ greek small letter gamma
δ greek small letter delta
ε greek small letter epsilon
ζ greek small letter zeta
η greek small letter eta
θ greek small letter theta
ι greek small letter iota
κ greek small letter kappa
λ greek small letter lamda
μ greek small letter mu; micro
ν greek small letter nu
ξ greek small letter xi
ο greek small letter omicron
π greek small letter pi
ρ greek small letter rho
σ greek small letter sigma
ς greek small letter final sigma
τ greek small letter tau
υ greek small letter upsilon
φ greek small letter phi
χ greek small letter chi
ψ greek small letter psi
ω greek small letter omega`,
  letters: `
À capital letter a with grave
Á capital letter a with acute
Â capital letter a with circumflex
Ã capital letter a with tilde
Ä capital letter a with diaeresis; umlaut
Å capital letter a with ring above
Æ capital letter ae
Ç capital letter c with cedilla
È capital letter e with grave
É capital letter e with acute
Ê capital letter e with circumflex
Ë capital letter e with diaeresis
Ì capital letter i with grave
Í capital letter i with acute
Î capital letter i with circumflex
Ï capital letter i with diaeresis
Ð capital letter eth
Ñ capital letter n with tilde
Ò capital letter o with grave
Ó capital letter o with acute
Ô capital letter o with circumflex
Õ capital letter o with tilde
Ö capital letter o with diaeresis; umlaut
Ø capital letter o with stroke
Œ capital ligature oe
Ù capital letter u with grave
Ú capital letter u with acute
Û capital letter u with circumflex
Ü capital letter u with diaeresis; umlaut
Ý capital letter y with acute
Þ capital letter thorn
ß small letter sharp s eszett ss german
Š capital letter s with caron
Ž capital letter z with caron
Ł capital letter l with stroke
à small letter a with grave
á small letter a with acute
â small letter a with circumflex
ã small letter a with tilde
ä small letter a with diaeresis; umlaut
å small letter a with ring above
æ small letter ae
ç small letter c with cedilla
è small letter e with grave
é small letter e with acute
ê small letter e with circumflex
ë small letter e with diaeresis; umlaut
ì small letter i with grave
í small letter i with acute
î small letter i with circumflex
ï small letter i with diaeresis; umlaut
ð small letter eth
ñ small letter n with tilde
ò small letter o with grave
ó small letter o with acute
ô small letter o with circumflex
õ small letter o with tilde
ö small letter o with diaeresis; umlaut
ø small letter o with stroke
œ small ligature oe
ù small letter u with grave
ú small letter u with acute
û small letter u with circumflex
ü small letter u with diaeresis; umlaut
ý small letter y with acute
þ small letter thorn
ÿ small letter y with diaeresis; umlaut
š small letter s with caron
ž small letter z with caron
ł small letter l with stroke
ı small letter dotless i
Ő capital letter o with double acute
ő small letter o with double acute
Ű capital letter u with double acute
ű small letter u with double acute
Ğ capital letter g with breve
ğ small letter g with breve
Ş capital letter s with cedilla
ş small letter s with cedilla`,
  symbols: `
© copyright sign copyright
® registered sign registered trademark
™ trade mark sign trademark tm
℠ service mark
✓ check mark tick done yes; checkmark
✔ heavy check mark tick done yes; checkmark
✗ ballot x cross no; wrong
✘ heavy ballot x cross no
★ black star; favourite
☆ white star
♥ black heart suit; love
♡ white heart suit
♦ black diamond suit
♣ black club suit
♠ black spade suit
● black circle
○ white circle
■ black square
□ white square
▲ black up-pointing triangle
△ white up-pointing triangle
▼ black down-pointing triangle
▽ white down-pointing triangle
◆ black diamond
◇ white diamond
☐ ballot box
☑ ballot box with check
☒ ballot box with x
☀ black sun with rays
☁ cloud
☂ umbrella
☎ black telephone; telephone phone
✉ envelope
✂ black scissors
✎ lower right pencil
☺ white smiling face; smiley
☹ white frowning face
♪ eighth note; music note
♫ beamed eighth notes; music notes
♀ female sign
♂ male sign
⚠ warning sign
⚡ high voltage sign
☕ hot beverage
⌘ place of interest sign command mac key
⌥ option key option alt mac key
⇧ upwards white arrow shift key
⌫ erase to the left backspace delete key
⏎ return symbol enter key`,
};

/** What people call the marks of letters. */
const MARKS: Readonly<Record<string, string>> = {
  acute: 'acute accent',
  grave: 'grave accent',
  circumflex: 'circumflex accent',
  diaeresis: 'umlaut',
  stroke: 'slash',
};

/**
 * Built once when the module loads; the groups keep the order in which `GROUPS` lists them, and
 * the dialog opens with the first. `trimStart` takes away the line break after the opening
 * backtick, which would otherwise give an empty entry. It would also strip a no-break or thin
 * space, so neither can be the first character of a group. The closing backtick has to follow the
 * last line directly, since nothing trims the end and a further line break would add an entry
 * without a character.
 */
export const CHARACTERS: readonly CharacterGroup[] = Object.entries(GROUPS).map(([name, lines]) => ({
  name,
  chars: lines.trimStart().split('\n').map(named),
}));

/**
 * Turns one line into the character and its searchable words, and adds the everyday names of
 * accented letters, so that the lists needn't spell them out. 'é small letter e with acute'
 * becomes 'é' and 'small letter e with acute; e acute accent, acute accent e'. Lines that don't
 * speak of a letter with a mark keep their words unchanged.
 */
function named(line: string): NamedCharacter {
  // Destructuring a string goes by code points, so a character that takes two UTF-16 units stays
  // whole. A character made up of several code points would be cut after its first, so a line must
  // begin with a single one. The escapes in `GROUPS`, such as the one for the no-break space, are
  // already real characters by now.
  const [character = ''] = line;
  // `length` counts UTF-16 units, as `slice` does, and the 1 skips the space behind the character.
  // For '½ fraction one half half; 1/2' the words begin at index 2. Exactly one space has to stand
  // there: with two, the name would begin with a space.
  const words = line.slice(character.length + 1);
  // Takes the single letter and the first word of its mark. 'capital letter o with double acute'
  // gives 'o' and 'acute', as 'double' is skipped, and 'capital letter a with ring above' gives
  // 'a' and 'ring'. 'greek small letter alpha' doesn't match, because the letter must stand alone
  // before 'with'. Then `exec` returns null, the empty array takes its place, and `mark` falls
  // back to an empty string.
  const [, letter, mark = ''] = /letter (\w) with (?:double )?(\w+)/.exec(words) ?? [];
  // A mark that `MARKS` doesn't list keeps its own word: 'stroke' becomes 'slash', while 'tilde',
  // 'cedilla' and 'caron' stay as they are. An empty mark stays empty, which the next line takes
  // as no match.
  const called = MARKS[mark] ?? mark;
  // Both word orders are added, so 'o slash' and 'slash o' each stand in the words for 'Ø'. They
  // go behind a semicolon because `nameOf` cuts there and they must not show up in the tooltip. A
  // line that has a semicolon already gets a second one: 'ä' ends up with 'small letter a with
  // diaeresis; umlaut; a umlaut, umlaut a'. That does no harm to the name, as only the first
  // semicolon counts.
  return [character, called ? `${words}; ${letter} ${called}, ${called} ${letter}` : words];
}

/** Without what is only there to be found by. */
export function nameOf([, words]: NamedCharacter): string {
  // 'rightwards arrow; right arrow ->' gives 'rightwards arrow', and 'dagger', which has no
  // semicolon, comes back whole. Splitting by a separator that isn't empty yields at least one
  // part even for an empty string, so the first one is there to take. The dialog uses the result
  // as the button's tooltip and as its accessible label, so whatever stands before the first
  // semicolon is read by people.
  return words.split(';', 1)[0]!;
}
