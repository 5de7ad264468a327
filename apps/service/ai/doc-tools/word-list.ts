// The same words in German, French and Spanish, as far as a small list goes. Markup stays as it is.

export function translated(html: string, to: string): string {
  const column = COLUMNS.indexOf(to.toLowerCase().split('-')[0]!);
  if (column < 0) return html;
  return html.replace(/<[^<>]*>|&#?\w+;|\p{L}+/gu, (piece) => {
    const found = WORDS.get(piece.toLowerCase())?.[column];
    if (!found) return piece;
    const isCapital = piece[0] !== piece[0]!.toLowerCase();
    return isCapital ? found[0]!.toUpperCase() + found.slice(1) : found;
  });
}

const COLUMNS = ['de', 'fr', 'es'];

const WORDS = new Map(
  `
  a ein un un
  and und et y
  are sind sont son
  bread Brot pain pan
  but aber mais pero
  by von par por
  day Tag jour día
  dear teuer cher caro
  every jeder chaque cada
  for für pour para
  from aus de de
  good gut bon bueno
  harbour Hafen port puerto
  has hat a tiene
  house Haus maison casa
  in in dans en
  is ist est es
  it es il lo
  new neu nouveau nuevo
  not nicht pas no
  of von de de
  old alt vieux viejo
  on auf sur sobre
  or oder ou o
  people Leute gens gente
  reading Lesen lecture lectura
  salt Salz sel sal
  sea Meer mer mar
  second zweiter deuxième segundo
  sources Quellen sources fuentes
  spring Frühling printemps primavera
  that das cela eso
  the die la la
  they sie ils ellos
  this dies ce este
  time Zeit temps tiempo
  to zu à a
  town Stadt ville ciudad
  trade Handel commerce comercio
  was war était era
  water Wasser eau agua
  were waren étaient eran
  white weiß blanc blanco
  why warum pourquoi por
  winter Winter hiver invierno
  with mit avec con
  without ohne sans sin
  work Arbeit travail trabajo
  year Jahr an año
  `
    .trim()
    .split('\n')
    .map((line) => line.trim().split(' '))
    .map(([english, ...others]) => [english!, others]),
);
