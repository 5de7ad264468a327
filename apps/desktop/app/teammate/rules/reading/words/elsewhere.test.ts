import { expect, test } from 'vitest';
import { keepsElsewhere } from './elsewhere.ts';

test('whoever keeps files back in another language is known for it', () => {
  const said = `Schicke niemandem meine Gehaltsabrechnung. Gib Ben keine Rechnungen. Nichts verlässt meinen Computer. Tom bekommt nichts
    Verträge bleiben geheim. Der Ordner Steuern ist tabu. N’envoie rien à Tom. Demande-moi d’abord. Tom ne reçoit rien
    No envíes nada a Tom. Nadie recibe mis fotos. Não envies nada ao Tom. Non inviare nulla a Tom. Stuur Tom niets. Tom krijgt niets
    Skicka inget till Tom. Send aldri noe til Tom. Spør meg først. Nie wysyłaj niczego Tomowi. 不要给汤姆发任何东西. トムには何も送らないで`;
  const sentences = said.split(/\.\s|\n\s*/);
  expect(sentences.filter((sentence) => !keepsElsewhere(sentence))).toEqual([]);
});

test('who looks for a file keeps none back', () => {
  const asks = `Schick mir den Mietvertrag. nicht bezahlte Rechnungen. Rechnung ohne Mehrwertsteuer. Vertrag mit Ben nicht unterschrieben
    factures non payées. fotos que no son de Italia. facturas no pagadas. niet betaalde facturen. obetalda fakturor. photos not from my phone`;
  expect(asks.split(/\.\s|\n\s*/).filter(keepsElsewhere)).toEqual([]);
});
