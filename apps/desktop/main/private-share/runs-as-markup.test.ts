/*
 * Holds runsAsMarkup to both of its answers. One table has texts that must count as running, some
 * of them escaped, split between cells or breaking out of an attribute. The other has harmless
 * texts that come close to the same patterns and must pass.
 */
import { expect, test } from 'vitest';
import { runsAsMarkup } from './runs-as-markup.ts';

test.each([
  '<img src=x onerror=alert(1)>',
  '<SCRIPT>alert(1)</SCRIPT>',
  String.raw`{"day":"\u003cimg src=x on\u0065rror=alert(1)\u003e"}`,
  String.raw`{"day":"<svg\/onload=alert(1)>"}`,
  // It ends the attribute, or is one, that the page writes around it.
  'Monday," onmouseover = alert(1) x="',
  '<img title=","<img src=x onerror=alert(1)>","">',
  'Monday,"/onfocus=alert(1) autofocus',
  'Monday,java\tscript:alert(1)',
  String.raw`{"link":"java\tscript:alert(1)"}`,
  'Monday,&#106;avascript&colon;alert(1)',
  'Monday,javascript:alert%281%29',
  // Two cells that the page puts side by side.
  '<img src=x onerror,=alert(1)>',
  '<iframe srcdoc="&lt;p&gt;">',
])('%s runs', (text) => expect(runsAsMarkup(text)).toBe(true));

// In “online = 5” the letters after “on” are “line”, with which none of the listed events begins.
// The book's title has none of the signs that must follow the colon.
test.each([
  'Day,Tide\nMonday,1.2\nTuesday,< 2 m',
  '{"only": 5, "on": true, "note": "once a month = 12"}',
  'one = 1\nonly = 2\nA <b>bold</b> word, 5 > 3, and more on Monday',
  'Postscript: we met online, and on time',
  'Monday, online = 5, onions = 3, onkosten = 120, onorario = 500',
  'JavaScript: The Good Parts',
  '<gpx version="1.1"><trkpt lat="54.1" lon="9.2"><name>Harbour</name></trkpt></gpx>',
  '<item title="Boats on Monday" href="https://harbour.test/online?one=2"/>',
  '<svg viewBox="0 0 1 1"><path d="M0 0h1"/></svg>',
])('%s doesn’t', (text) => expect(runsAsMarkup(text)).toBe(false));
