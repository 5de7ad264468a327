// What people can have changed by hand in an element while an AI worked on it: its words, how they are set, and its pictures.
// Other attributes and the editor's own marks come and go by themselves.

const SET = /^(?:a|b|strong|i|em|u|s|del|code|sub|sup|h[1-6]|ul|ol|li|tr|img|video|audio)$/i;
/** Colours, typefaces, sizes and the place of words in their line. */
const LOOK = /^\s*(?:color|background|font|text-|line-height|letter-spacing|vertical-align)/i;

/** The same for as long as nobody has written in the element. */
export function writtenIn(html: string): string {
  const told = html.replace(
    /<(\/?)([a-z][a-z0-9-]*)([^>]*)>/gi,
    (_tag, end: string, name: string, attributes: string) => {
      const look = lookIn(attributes);
      return SET.test(name) || look ? `<${end}${name.toLowerCase()}${look}>` : ' ';
    },
  );
  return told.replace(/\s+/g, ' ').trim();
}

function lookIn(attributes: string): string {
  const [, style = ''] = /\sstyle="([^"]*)"/i.exec(attributes) ?? [];
  const looks = style
    .replaceAll('&quot;', "'")
    .split(';')
    .filter((one) => LOOK.test(one));
  return looks.map((one) => ` ${one.replace(/\s+/g, '').toLowerCase()}`).join('');
}
