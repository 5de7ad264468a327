// Asks as people type them: each is known by its language, what it asks for is found, and what is said around it is not
// searched for.

import { expect, test } from 'vitest';
import { matchFamilies } from '../../families/match-families.ts';
import { genericKindHits, genericPeriods, genericStrip } from '../../request/generic-words.ts';
import { askLocales } from '../ask-locales.ts';

const MAY = new Date(2026, 4, 15);

/** The papers that an ask names, "+" for several of one, its kinds of file, and its months. */
function found(ask: string, locale: string): string {
  const papers = matchFamilies(ask).map(({ family, plural }) => family + (plural ? '+' : ''));
  const kinds = genericKindHits(ask, [locale]).map(({ slot }) => slot);
  return [...papers, ...kinds, ...genericPeriods(ask, MAY, [locale]).months].join(' ');
}

test.each([
  ['es', 'mándame la última factura de la luz porfa', 'electric-bill', 'factura de la luz'],
  ['es', '¿tienes las fotos de la boda de Lucía?', 'image', '¿ las fotos de la boda de Lucía?'],
  ['es', 'necesito las nominas de marzo y abril', 'payslip+ 3 4', 'las nominas de marzo y abril'],
  ['fr', "tu peux m'envoyer mon dernier bulletin de salaire stp", 'payslip', 'mon bulletin de salaire'],
  ['fr', 'où sont les photos de Noël ?', 'image', 'les photos de Noël ?'],
  ['fr', "il me faut la carte d'identité de Paul", 'id-card', "la carte d'identité de Paul"],
  ['de', 'kannst du mir bitte die letzte Stromrechnung schicken', 'electric-bill', 'die Stromrechnung'],
  ['de', 'hast du noch die Fotos vom Urlaub auf Kreta?', 'image', 'die Fotos vom Urlaub auf Kreta?'],
  ['de', 'Steuererklaerung vom letzten Monat', 'tax-return 4', 'Steuererklaerung vom letzten Monat'],
  ['it', "mi serve il contratto d'affitto firmato", 'lease', "il contratto d'affitto firmato"],
  ['it', 'hai le foto del compleanno di Giulia?', 'image', 'le foto del compleanno di Giulia?'],
  [
    'pt',
    'me manda a conta de luz do mês passado por favor',
    'electric-bill 4',
    'a conta de luz do mês passado',
  ],
  ['pt', 'cadê as fotos do casamento da Ana', 'image', 'as fotos do casamento da Ana'],
  ['nl', 'kun je me de factuur van vorige maand sturen', 'invoice 4', 'de factuur van vorige maand'],
  ['nl', "heb je nog de foto's van het feestje van Sanne?", 'image', "de foto's van het feestje van Sanne?"],
  ['pl', 'możesz mi wysłać umowę najmu?', 'lease', 'umowę najmu?'],
  ['pl', 'pokaz ostatni wyciag bankowy', 'bank-statement', 'wyciag bankowy'],
  ['ru', 'найди последнюю выписку по счёту', 'bank-statement', 'выписку по счёту'],
  ['ru', 'скинь пожалуйста фотки с дня рождения Маши', 'image', 'фотки с дня рождения Маши'],
])('%s: %s', (locale, ask, things, left) => {
  expect(askLocales(ask)).toContain(locale);
  expect(found(ask, locale)).toBe(things);
  expect(genericStrip(ask, [locale], ['filler', 'frame', 'latest'])).toBe(left);
});
