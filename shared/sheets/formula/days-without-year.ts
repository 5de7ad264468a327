// "5 March", "March 5", "5-Mar" and "5.3." are days, too: of the year that those around them are in.

/** With that year behind it; any other text as it is. */
export function withYear(text: string, year: number): string {
  if (text.length > LONGEST) return text;
  if (DOTTED.test(text)) return text + year;
  if (DAY_AND_MONTH.test(text)) return `${text} ${year}`;
  return MONTH_AND_DAY.test(text) ? `${text}, ${year}` : text;
}

const LONGEST = 20;
const DOTTED = /^\d{1,2}\. ?\d{1,2}\.$/;
/** "Mark 5" is no day in March. */
const MONTH =
  'jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?';
const DAY_AND_MONTH = new RegExp(`^\\d{1,2}[ -](?:${MONTH})$`, 'i');
const MONTH_AND_DAY = new RegExp(`^(?:${MONTH}) \\d{1,2}$`, 'i');
