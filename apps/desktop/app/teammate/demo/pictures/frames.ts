// The three frames of the drawn pictures, and the shapes that they are made of. A frame answers the picture's address.

/** 160 by 160: what a file looks like. */
export const square = (drawn: string): string => address(160, 160, drawn);

/** 320 by 240: a photo, or a moment of a film. */
export const scene = (drawn: string): string => address(320, 240, drawn);

/** A scene in a program's window: its title bar takes the upper 20 units. */
export function windowed(drawn: string, isDark = true): string {
  const [bar, ground] = isDark ? ['#2b2e37', '#282c34'] : ['#dfe1e5', '#ffffff'];
  const buttons = ['#ff5f57', '#febc2e', '#28c840'].map((colour, at) => circle(12 + at * 12, 10, 3.5, colour));
  return scene([rect(0, 0, 320, 240, ground), rect(0, 0, 320, 20, bar), ...buttons, drawn].join(''));
}

export function rect(x: number, y: number, width: number, height: number, fill: string, more = ''): string {
  return `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}"${more && ` ${more}`}/>`;
}

export const circle = (x: number, y: number, radius: number, fill: string, more = ''): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"${more && ` ${more}`}/>`;

export const path = (line: string, fill: string, more = ''): string =>
  `<path d="${line}" fill="${fill}"${more && ` ${more}`}/>`;

/** From top to bottom, to be filled with as `url(#id)`. */
export const gradient = (id: string, top: string, bottom: string): string =>
  `<linearGradient id="${id}" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient>`;

function address(width: number, height: number, drawn: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${drawn}</svg>`;
  return `data:image/svg+xml;utf8,${encodeURIComponent(svg)}`;
}
