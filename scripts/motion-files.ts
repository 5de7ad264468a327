// What the motion player needs beside its script: its look with the colours of every theme, and the icons of scenes.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { EXPLAINER_ICONS } from '../shared/motion/explainer/icon-names.ts';
import { PALETTES } from '../shared/motion/explainer/themes.ts';
import { ROOT } from './folders.ts';

export function motionFiles(): Plugin {
  return {
    name: 'motion-files',
    async writeBundle({ dir = '' }) {
      mkdirSync(dir, { recursive: true });
      const look = readFileSync(join(ROOT, 'apps/desktop/page-runtime/motion-player/player.css'), 'utf8');
      writeFileSync(join(dir, 'lx-motion.css'), `${look}\n${themeRules()}\n`);
      writeFileSync(
        join(dir, 'lx-motion-icons.js'),
        `window.LXMotionIcons=${JSON.stringify(await icons())};\n`,
      );
    },
  };
}

function themeRules(): string {
  return Object.entries(PALETTES)
    .map(([theme, { bg, ink, card, colors }]) => {
      // Each colour is named by its place, from `--lxm-a` for the first to `--lxm-d` for the
      // fourth. There are four letters, so a palette can hold no more than four colours.
      const accents = colors.map((colour, index) => `--lxm-${'abcd'[index]}:${colour}`).join(';');
      return `.lxm-player[data-theme="${theme}"]{--lxm-bg:${bg};--lxm-ink:${ink};--lxm-card:${card};${accents}}`;
    })
    .join('\n');
}

/**
 * Takes the shapes of each icon from lucide's own modules while bundling, so the written script
 * holds finished SVG text. A name that has no module there rejects the whole batch, and the build
 * fails with it.
 */
async function icons(): Promise<Record<string, string>> {
  const found = await Promise.all(
    EXPLAINER_ICONS.map(async (name) => {
      const { __iconData } = await import(`lucide-react/dist/esm/icons/${name}.mjs`);
      // Each node is a pair of a tag and its attributes. `key` serves React's lists and is no SVG
      // attribute, so it is left out.
      const shapes = (__iconData.node as [string, Record<string, string>][]).map(
        ([tag, { key: _key, ...attributes }]) => {
          const written = Object.entries(attributes).map(([attribute, value]) => ` ${attribute}="${value}"`);
          return `<${tag}${written.join('')}/>`;
        },
      );
      return [name, shapes.join('')] as const;
    }),
  );
  return Object.fromEntries(found);
}
