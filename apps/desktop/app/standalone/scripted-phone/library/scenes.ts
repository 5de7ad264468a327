// The pictures of the library are drawn, each by a small scene. `t` runs through a film, in seconds; `dusk` tells a picture
// from its neighbours.

export type Paint = (context: CanvasRenderingContext2D, width: number, height: number, look: Look) => void;

export interface Look {
  /**
   * Only some scenes move with it; the others draw the same picture at any time.
   */
  t: number;
  /** 0 is noon, 1 the last light. */
  dusk: number;
  /** Of a paper or a screen. */
  lines: readonly string[];
}

/**
 * Later steps cover earlier ones, so each scene goes from back to front and starts with an opaque
 * fill of the whole canvas. Nothing is random: the same item at the same size and time gives the
 * same picture. `satisfies` checks each scene against `Paint` yet keeps the names, from which
 * `Scene` is made.
 */
export const SCENES = {
  beach(context, width, height, { t, dusk }) {
    sky(context, width, height, dusk);
    // The sun sinks from 0.22 of the height at noon to 0.42 at dusk. There its lower edge reaches
    // 0.49, below the horizon at 0.45, and the sea drawn next hides that part.
    disc(context, width * 0.72, height * (0.22 + dusk * 0.2), height * 0.07, '#fff3cf');
    fill(context, 0, height * 0.45, width, height * 0.3, mix('#2f8fa6', '#3d5a80', dusk));
    for (let wave = 0; wave < 4; wave++) {
      // Adding `wave` puts the lines out of step, so that they don't rise and fall together.
      const y = height * (0.52 + wave * 0.06) + Math.sin(t * 2 + wave) * height * 0.01;
      // Each sheet is translucent and reaches down to the same floor, so they overlap and the
      // water grows paler towards the shore.
      ridge(context, width, y, height * 0.015, 9, height * 0.75, `rgb(255 255 255 / ${0.14 + wave * 0.05})`);
    }
    ridge(context, width, height * 0.74, height * 0.02, 2, height, mix('#ead7ae', '#b98f6d', dusk));
    parasol(context, width * 0.25, height * 0.9, height * 0.24);
  },
  mountains(context, width, height, { dusk }) {
    sky(context, width, height, dusk);
    // The far range comes first, and the nearer one, whose tops are lower, covers its foot.
    peaks(context, width, height, 0.34, mix('#8ba4b5', '#7a6f93', dusk), 5);
    peaks(context, width, height, 0.5, mix('#57788a', '#544d73', dusk), 4);
    ridge(context, width, height * 0.78, height * 0.05, 3, height, mix('#4f7350', '#35404a', dusk));
    for (const x of [0.1, 0.16, 0.82, 0.9]) fir(context, width * x, height * 0.9, height * 0.2);
  },
  harbour(context, width, height, { t, dusk }) {
    sky(context, width, height, dusk);
    for (let house = 0; house < 7; house++) {
      // The remainder gives uneven roofs that stay the same in each picture of a film: house 1 has
      // 37 % 5 = 2, so 0.22 of the height, and house 2 has 4, so 0.27.
      const tall = height * (0.17 + ((house * 37) % 5) * 0.025);
      const colour = ['#c7695a', '#e0b462', '#7c9aa6', '#d8c9b0', '#9c6b7a'][house % 5]!;
      fill(context, (width / 7) * house, height * 0.6 - tall, width / 7 - 4, tall, colour);
      // Shares of the house, across from its left side and down from its roof.
      for (const [dx, dy] of [
        [0.2, 0.2],
        [0.6, 0.2],
        [0.2, 0.6],
        [0.6, 0.6],
      ] as const)
        fill(
          context,
          (width / 7) * (house + dx),
          height * 0.6 - tall * (1 - dy),
          width * 0.025,
          height * 0.03,
          '#fdf2c7',
        );
    }
    fill(context, 0, height * 0.6, width, height * 0.4, mix('#3f7f92', '#2d4564', dusk));
    // Only this boat sways with the time.
    boat(context, width * 0.38 + Math.sin(t) * width * 0.01, height * 0.8, height * 0.34);
    boat(context, width * 0.78, height * 0.7, height * 0.2);
  },
  snow(context, width, height, { dusk }) {
    fill(context, 0, 0, width, height, mix('#c9d9e6', '#7d89a8', dusk));
    peaks(context, width, height, 0.4, '#a9bccb', 4);
    ridge(context, width, height * 0.66, height * 0.05, 2, height, '#f5f8fb');
    for (const x of [0.12, 0.24, 0.8]) fir(context, width * x, height * 0.78, height * 0.26);
    // Body before head: the body's top at 0.71 and the head's lower edge at 0.72 overlap a little,
    // so no gap shows.
    disc(context, width * 0.55, height * 0.8, height * 0.09, '#fff');
    disc(context, width * 0.55, height * 0.66, height * 0.06, '#fff');
    fill(context, width * 0.55, height * 0.655, height * 0.06, height * 0.014, '#e07a2f');
    // Scattered by remainders of the canvas size in pixels, so the flakes lie elsewhere at another
    // size: flake 1 is at 1775 of 2048 pixels across, but at 239 of 512.
    for (let flake = 0; flake < 60; flake++)
      disc(context, (flake * 7919) % width, (flake * 104729) % height, height * 0.005, '#fff');
  },
  garden(context, width, height, { dusk }) {
    sky(context, width, height, dusk);
    ridge(context, width, height * 0.5, height * 0.03, 3, height, mix('#7da35c', '#4f6a4d', dusk));
    for (let flower = 0; flower < 26; flower++) {
      // Remainders again, but as shares, so the flowers keep their places at any size. Flower 1
      // stands at 0.79 across and 0.77 down; all of them stay between 0.6 and 0.95 of the height.
      const [x, y] = [((flower * 379) % 100) / 100, 0.6 + ((flower * 53) % 36) / 100];
      const colour = ['#e4577b', '#f2b33d', '#fffaf0', '#8e6bbf'][flower % 4]!;
      fill(context, width * x - 2, height * y, 4, height * 0.07, '#3f6b3a');
      for (let leaf = 0; leaf < 5; leaf++) {
        // About a fifth of a full turn, which spaces the five leaves evenly.
        const angle = leaf * 1.257;
        const r = height * 0.014;
        disc(context, width * x + Math.cos(angle) * r, height * y + Math.sin(angle) * r, r, colour);
      }
      disc(context, width * x, height * y, height * 0.009, '#7a4a21');
    }
  },
  cake(context, width, height, { t, dusk }) {
    fill(context, 0, 0, width, height, mix('#f6d9c8', '#4a3442', dusk));
    fill(context, 0, height * 0.74, width, height * 0.26, mix('#b07a55', '#5b3c33', dusk));
    fill(context, width * 0.28, height * 0.5, width * 0.44, height * 0.26, '#fff6ea');
    fill(context, width * 0.28, height * 0.6, width * 0.44, height * 0.04, '#d9506b');
    for (let candle = 0; candle < 6; candle++) {
      const x = width * (0.33 + candle * 0.068);
      fill(context, x, height * 0.38, width * 0.012, height * 0.12, ['#5d8fc2', '#e2b23c'][candle % 2]!);
      // The candles go out from left to right, the first at 1 second and the sixth at 2.25. A
      // still taken at 0 has them all lit.
      const isLit = t < 1 + candle * 0.25;
      if (isLit)
        flame(
          context,
          x + width * 0.006,
          height * 0.365,
          height * 0.03 * (1 + Math.sin(t * 9 + candle) * 0.15),
        );
    }
  },
  dog: (context, width, height, { dusk }) => animal(context, width, height, dusk, '#b9783f', 'hanging'),
  cat: (context, width, height, { dusk }) => animal(context, width, height, dusk, '#6d6a70', 'pointed'),
  portrait(context, width, height, { dusk }) {
    fill(context, 0, 0, width, height, mix('#dfe6dc', '#655a6b', dusk));
    const [x, r] = [width / 2, Math.min(width, height) * 0.19];
    // The centre lies below the lower edge, so only the top of the disc shows, as shoulders.
    disc(context, x, height * 1.02, r * 2, '#3f6273');
    // Larger than the face and a little higher. Drawn before it, it remains as a rim of hair.
    disc(context, x, height * 0.43, r * 1.14, '#40281d');
    disc(context, x, height * 0.48, r, '#dba57f');
    for (const side of [-1, 1]) disc(context, x + side * r * 0.36, height * 0.47, r * 0.08, '#2a1b14');
    context.strokeStyle = '#8e4a3c';
    context.lineWidth = r * 0.07;
    context.beginPath();
    // Angles run clockwise on a canvas because y points down, so this arc passes through the
    // bottom and makes a smile.
    context.arc(x, height * 0.5, r * 0.42, 0.35, Math.PI - 0.35);
    context.stroke();
  },
  plate(context, width, height, { dusk }) {
    fill(context, 0, 0, width, height, mix('#c59a6d', '#6b4a3a', dusk));
    // Taken from the shorter side, so that the plate fits whether the picture is tall or wide.
    const r = Math.min(width, height) * 0.36;
    disc(context, width / 2, height / 2, r, '#fdfbf6');
    disc(context, width / 2, height / 2, r * 0.74, '#f0e9dc');
    for (let bite = 0; bite < 22; bite++) {
      // A turn of 2.4 with a distance growing by the square root spreads the bites evenly in a
      // spiral. The last lies at about 0.5 of `r`, well inside the inner disc.
      const [angle, far] = [bite * 2.4, r * 0.11 * Math.sqrt(bite)];
      const colour = ['#d9563b', '#73a047', '#f0c14b', '#8b4a2b'][bite % 4]!;
      disc(context, width / 2 + Math.cos(angle) * far, height / 2 + Math.sin(angle) * far, r * 0.1, colour);
    }
  },
  city(context, width, height, { dusk }) {
    sky(context, width, height, dusk);
    for (let tower = 0; tower < 11; tower++) {
      // 29 leaves 1 when divided by 7, so the towers climb in steps of 0.07 from 0.3 to 0.72 of
      // the height and start again at tower 7.
      const tall = height * (0.3 + ((tower * 29) % 7) * 0.07);
      const x = (width / 11) * tower;
      fill(context, x, height - tall, width / 11 - 3, tall, mix('#6f8396', '#2b3048', dusk));
      // The windows go down in three columns by `light % 3`. The test below darkens the middle
      // column of tower 1 and the last one of tower 2, and none where `tower` is a multiple of 3.
      for (let light = 0; light < 14; light++)
        if ((light * tower) % 3 !== 1)
          fill(
            context,
            x + 6 + (light % 3) * (width / 40),
            height - tall + 12 + light * (tall / 16),
            width / 90,
            tall / 30,
            '#ffe6a1',
          );
    }
  },
  /** A sheet that lies on a table. */
  paper(context, width, height, { lines, dusk }) {
    fill(context, 0, 0, width, height, mix('#8f7a66', '#4a4440', dusk));
    // The canvas keeps one context, so without the restore the next picture drawn on it would
    // start out shifted and turned.
    context.save();
    // With the origin in the middle the sheet turns about its own centre, which is why its corners
    // are at minus half.
    context.translate(width / 2, height / 2);
    context.rotate(-0.02);
    // The second limit keeps the sheet upright on a wide canvas: 2048 by 1536 gives 1106 and not
    // 1638.
    const [w, h] = [Math.min(width * 0.8, height * 0.72), height * 0.92];
    fill(context, -w / 2, -h / 2, w, h, '#fffdf7');
    words(context, lines, -w / 2 + w * 0.08, -h / 2 + h * 0.1, w * 0.84, '#26221d');
    context.restore();
  },
  /** What a phone's screen has shown. */
  screen(context, width, height, { lines, dusk }) {
    fill(context, 0, 0, width, height, mix('#f4f5f7', '#1d2026', dusk));
    fill(context, 0, 0, width, height * 0.09, mix('#2f5dd0', '#31405f', dusk));
    lines.forEach((line, index) => {
      // Rows of 0.08 at steps of 0.1 leave a small gap. Eight lines fit, the last ending at 0.91
      // of the height; a ninth would run over the edge.
      const y = height * (0.13 + index * 0.1);
      const isMine = index % 2 === 1;
      const x = width * (isMine ? 0.2 : 0.05);
      fill(context, x, y, width * 0.75, height * 0.08, isMine ? '#cfe0ff' : mix('#ffffff', '#d9dde6', dusk));
      // Given one line at a time, `words` sees no heading and keeps the normal weight.
      words(context, [line], x + width * 0.03, y + height * 0.05, width * 0.69, '#1d2026', width * 0.04);
    });
  },
} satisfies Record<string, Paint>;

/**
 * The table `SEEN` in items.ts is keyed by this, so a new scene doesn't compile until its words
 * are added there.
 */
export type Scene = keyof typeof SCENES;

function fill(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  w: number,
  h: number,
  colour: string,
): void {
  context.fillStyle = colour;
  context.fillRect(x, y, w, h);
}

function disc(context: CanvasRenderingContext2D, x: number, y: number, r: number, colour: string): void {
  context.fillStyle = colour;
  context.beginPath();
  context.arc(x, y, r, 0, Math.PI * 2);
  context.fill();
}

function shape(context: CanvasRenderingContext2D, colour: string, ...points: [x: number, y: number][]): void {
  context.fillStyle = colour;
  context.beginPath();
  // The first `lineTo` of an empty path only sets the starting point, and `fill` closes the
  // outline by itself.
  for (const [x, y] of points) context.lineTo(x, y);
  context.fill();
}

function sky(context: CanvasRenderingContext2D, width: number, height: number, dusk: number): void {
  // The gradient ends at 0.7 of the height, and below that its last colour goes on.
  const air = context.createLinearGradient(0, 0, 0, height * 0.7);
  air.addColorStop(0, mix('#7db7dc', '#3b3561', dusk));
  air.addColorStop(1, mix('#e8f2f4', '#f2a06b', dusk));
  context.fillStyle = air;
  context.fillRect(0, 0, width, height);
}

/** A soft line across the picture, filled down to `floor`. */
function ridge(
  context: CanvasRenderingContext2D,
  width: number,
  y: number,
  swing: number,
  waves: number,
  floor: number,
  colour: string,
): void {
  // 41 points make 40 stretches, so the line meets both edges exactly. `waves` counts half waves:
  // 2 is one swing down and one up.
  const steps = Array.from({ length: 41 }, (_, step): [number, number] => [
    (width * step) / 40,
    y + Math.sin((step / 40) * waves * Math.PI) * swing,
  ]);
  shape(context, colour, [0, floor], ...steps, [width, floor]);
}

function peaks(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  top: number,
  colour: string,
  count: number,
): void {
  for (let peak = 0; peak < count; peak++) {
    // Each peak stands in the middle of its own column, and every second one is lower by a tenth
    // of the height.
    const x = (width / count) * (peak + 0.5);
    const y = height * (top + (peak % 2) * 0.1);
    // Nearly a whole column to each side, so that neighbours overlap and no gap opens between
    // them.
    const half = (width / count) * 0.95;
    shape(context, colour, [x - half, height], [x, y], [x + half, height]);
    shape(
      context,
      '#ffffffb0',
      [x - half * 0.13, y + height * 0.08],
      [x, y],
      [x + half * 0.13, y + height * 0.08],
    );
  }
}

function fir(context: CanvasRenderingContext2D, x: number, y: number, tall: number): void {
  // Three layers from the foot at `y` upwards, each narrower than the last. They start at 0, 0.3
  // and 0.6 of `tall` and are 0.45 high, so each overlaps the one below.
  for (const part of [0, 0.3, 0.6]) {
    const wide = tall * (0.32 - part * 0.25);
    shape(
      context,
      '#2f4f3e',
      [x - wide, y - tall * part],
      [x, y - tall * (part + 0.45)],
      [x + wide, y - tall * part],
    );
  }
}

function boat(context: CanvasRenderingContext2D, x: number, y: number, tall: number): void {
  // The main sail stands to the right of `x`; the small one starts 4 pixels to the left, and that
  // gap separates them.
  shape(context, '#fffdf5', [x, y - tall], [x, y - tall * 0.16], [x + tall * 0.42, y - tall * 0.16]);
  shape(
    context,
    '#e2654b',
    [x - 4, y - tall * 0.85],
    [x - 4, y - tall * 0.16],
    [x - tall * 0.3, y - tall * 0.16],
  );
  shape(
    context,
    '#33414f',
    [x - tall * 0.4, y - tall * 0.1],
    [x + tall * 0.46, y - tall * 0.1],
    [x + tall * 0.3, y + tall * 0.06],
    [x - tall * 0.28, y + tall * 0.06],
  );
}

function parasol(context: CanvasRenderingContext2D, x: number, y: number, tall: number): void {
  fill(context, x - tall * 0.02, y - tall, tall * 0.04, tall, '#8a6a4a');
  // Four wedges of an eighth of a turn each, from the top of the pole. From π to 2π is the upper
  // half, as y points down.
  for (const part of [0, 1, 2, 3]) {
    context.fillStyle = part % 2 ? '#fff8ec' : '#d9503f';
    context.beginPath();
    context.moveTo(x, y - tall);
    context.arc(x, y - tall * 0.72, tall * 0.55, Math.PI * (1 + part / 4), Math.PI * (1 + (part + 1) / 4));
    context.fill();
  }
}

function flame(context: CanvasRenderingContext2D, x: number, y: number, tall: number): void {
  // The glow is translucent and comes first, so that the flame stands out on it.
  disc(context, x, y, tall * 1.8, '#ffd98a40');
  shape(context, '#ffb52e', [x - tall * 0.4, y], [x, y - tall], [x + tall * 0.4, y], [x, y + tall * 0.4]);
}

function animal(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  dusk: number,
  fur: string,
  ears: 'hanging' | 'pointed',
): void {
  fill(context, 0, 0, width, height, mix('#dde7c9', '#5a6274', dusk));
  const [x, y, r] = [width / 2, height * 0.5, Math.min(width, height) * 0.22];
  // The body is centred below the lower edge, so only its upper part shows behind the head.
  disc(context, x, height * 1.05, r * 1.9, fur);
  for (const side of [-1, 1]) {
    // Ears come before the head, which covers where they join it. Multiplying by `side` mirrors
    // them.
    if (ears === 'pointed')
      shape(
        context,
        fur,
        [x + side * r * 0.95, y - r * 1.4],
        [x + side * r * 0.2, y - r * 0.8],
        [x + side * r, y - r * 0.1],
      );
    else disc(context, x + side * r * 1.02, y + r * 0.1, r * 0.42, '#7f4d24');
  }
  disc(context, x, y, r, fur);
  disc(context, x, y + r * 0.42, r * 0.42, '#f3e6d6');
  for (const side of [-1, 1]) disc(context, x + side * r * 0.38, y - r * 0.12, r * 0.1, '#191412');
  disc(context, x, y + r * 0.24, r * 0.12, '#191412');
}

/** The first line is the heading. */
function words(
  context: CanvasRenderingContext2D,
  lines: readonly string[],
  x: number,
  y: number,
  width: number,
  colour: string,
  size = width * 0.075,
): void {
  context.fillStyle = colour;
  lines.forEach((line, index) => {
    // Set before each `fillText`, which uses the font of that moment. A single line is no heading
    // and stays at 400.
    context.font = `${index === 0 && lines.length > 1 ? 600 : 400} ${size}px system-ui, sans-serif`;
    // `y` is the baseline of the first line. The last argument squeezes a line that is too long
    // into `width`; nothing is wrapped.
    context.fillText(line, x, y + index * size * 1.7, width);
  });
}

/** Two colours "#rrggbb", and how much of the second. */
function mix(from: string, to: string, share: number): string {
  // Reads the pairs at 1, 3 and 5, so only the six-digit form works: "#fff" would give NaN for the
  // last part.
  const parts = [1, 3, 5].map((at) => {
    const [a, b] = [from, to].map((colour) => Number.parseInt(colour.slice(at, at + 2), 16)) as [
      number,
      number,
    ];
    // Halfway from "#ffffff" to "#d9dde6" is 236, 238 and 242.5, rounded to 243. `share` has to
    // stay within 0 and 1, or the result runs past the two colours.
    return Math.round(a + (b - a) * share);
  });
  return `rgb(${parts.join(' ')})`;
}
