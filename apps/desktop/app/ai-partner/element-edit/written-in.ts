// What people can have changed by hand in an element while an AI worked on it: its words, how they are set, and its pictures.
// Attributes and the editor's own marks come and go by themselves.

const SET = /^(?:a|b|strong|i|em|u|s|del|code|sub|sup|h[1-6]|ul|ol|li|tr|img|video|audio)$/i;

/** The same for as long as nobody has written in the element. */
export function writtenIn(html: string): string {
  const told = html.replace(/<(\/?)([a-z][a-z0-9-]*)[^>]*>/gi, (_tag, end: string, name: string) =>
    SET.test(name) ? `<${end}${name.toLowerCase()}>` : ' ',
  );
  return told.replace(/\s+/g, ' ').trim();
}
