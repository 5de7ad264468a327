// By which words people keep files back where no rule can be read: whoever says such a sentence has to hear that nothing is kept
// back by it.
import { foldLatinSpecials } from '#shared/text/character-map.ts';
import { fold } from '#shared/text/fold.ts';

const KEEPING = [
  // German
  '(?:nie|niemals|nichts|nicht|niemand|niemandem|kein|keine|keinen) (?:[^ ]+ ){0,5}?(?:schicken|verschicken|senden|versenden|teilen|weitergeben|herausgeben|rausgeben|bekommen|bekommt|verlassen|verlasst|raus)|(?:schick|schicke|verschick|verschicke|sende|versende|teile|gib) (?:[^ ]+ ){0,4}?(?:nie|niemals|nichts|niemand|niemandem|keine|keinen)|ohne (?:meine|mein|mich) (?:zustimmung|erlaubnis|einverstandnis|ok|okay|zu fragen)|(?:frag|frage) mich (?:immer|zuerst|vorher|erst|bevor)|vorher fragen|muss ich (?:freigeben|genehmigen)|(?:bleibt|bleiben) (?:bei mir|hier|privat|geheim|vertraulich)|(?:ist|sind) (?:tabu|gesperrt|streng vertraulich)|(?:bekommt|bekommen|kriegt|sieht) (?:[^ ]+ ){0,3}?(?:nichts|keine|keinen)|niemand (?:darf|soll|bekommt|sieht)|niemanden etwas an',
  // French
  "(?:n'|ne )(?:[^ ]+ ){0,3}?(?:jamais|rien|pas|sort jamais)(?= |$)(?=.*(?:envo|partag|recev|donne|sort))|ne (?:partage|envoie|donne|transmet)[a-z]* (?:jamais|rien|pas)|n'(?:envoie|envoyez|envoyer)[^ ]* (?:jamais|rien|pas)|(?:ne|le dossier) .* (?:sort|sortent|part|partent) jamais|sans (?:mon|ma) (?:accord|permission|autorisation)|sans me demander|demande[sz]?-moi|(?:ne|personne ne) (?:recoit|recoivent|voit|voient|peut voir|doit voir)|(?:reste|restent) prive[es]*|pas de [^ ]+ pour",
  // Spanish and Portuguese
  '(?:nunca|no|nada|nao) (?:[^ ]+ ){0,4}?(?:envies|envie|enviar|mandes|mande|mandar|compartas|comparta|compartir|partilhe|partilhar|compartilhe|compartilhar|sale|sai)|sin (?:mi (?:permiso|aprobacion|autorizacion)|preguntarme)|(?:solo|so) co[nm] (?:a )?(?:mi|minha) (?:aprobacion|permiso|autorizacao|aprovacao)|preguntame|nadie (?:recibe|ve|puede|debe)|no (?:puede|pueden|debe|deben) (?:ver|recibir|tener)|sem (?:a )?minha (?:autorizacao|permissao|aprovacao)|sem me perguntar|pergunt[ae]-me|me pergunte',
  // Italian
  '(?:non|mai|niente) (?:[^ ]+ ){0,4}?(?:inviare|invia|mandare|manda|condividere|condividi)|senza (?:il mio (?:permesso|consenso)|la mia (?:approvazione|autorizzazione)|chiedermi)|chiedimi',
  // Dutch
  '(?:nooit|niets|niet|geen) (?:[^ ]+ ){0,4}?(?:sturen|versturen|verzenden|delen|krijgen)|(?:stuur|deel|geef) (?:[^ ]+ ){0,3}?(?:nooit|niets|geen)|zonder (?:mijn (?:toestemming|goedkeuring)|mij te vragen|me te vragen)|(?:krijgt|krijgen|ziet) (?:[^ ]+ ){0,3}?(?:niets|geen)|vraag (?:het )?(?:me|mij|eerst)',
  // Scandinavian languages
  '(?:skicka|send|del|dela) (?:[^ ]+ ){0,3}?(?:aldrig|aldri|inget|ingen|intet|ingenting|ikke|inte)|(?:aldrig|aldri) (?:skicka|sende|send|dela|dele)|(?:utan|uten|uden) (?:att|a|at) (?:fraga|sporre|sporge) (?:mig|meg)|(?:fraga|spor|sporg) (?:mig|meg) (?:forst|alltid|altid)',
  // Polish, Czech and Turkish
  'nie (?:wysylaj|udostepniaj)|nigdy nie wysylaj|bez mojej zgody|za moja zgoda|(?:zawsze )?pytaj mnie|neposilej|bez meho svoleni|izinsiz|(?:bana|benden) (?:sormadan|izin)|gonderme',
].join('|');
const WITHOUT_WORDS =
  /不要[^，。]{0,6}(?:发|發|分享|给|給)|(?:未经|未經|没有|沒有)我|先问我|先問我|送らないで|共有しないで|許可なし|先に聞いて|보내지 ?마|공유하지 ?마|허락 ?없이|не (?:отправляй|отправлять|посылай|делись)|без моего (?:разрешения|согласия)|сначала спроси|всегда спрашивай/u;
const KEEPS = new RegExp(`(?<![\\p{L}\\p{N}])(?:${KEEPING})(?![\\p{L}\\p{N}])`, 'u');

/** English and Vietnamese that reads like a rule, though none could be made of it. */
const LOOSELY = new RegExp(
  "(?<![a-z0-9'])(?:" +
    [
      '(?:send|share|give|forward|hand|let) (?:[^ ]+ ){0,2}?(?:nothing|nobody|no one|none)',
      '^(?:nothing|nobody|no one|none)',
      '(?:may|can|should|must) (?:have|get|see|take) nothing',
      '^(?:please )?keep (?:[^ ]+ ){1,6}to (?:yourself|myself)',
      '(?:refuse|decline|say no)$',
      'only (?:after|with) my',
      '(?:only one|only person) who (?:sends|shares|may|can)',
      "^(?:please )?(?:never|don't|do not|stop) (?:send|sending|share|sharing|give|giving|forward|hand|let|show)",
      '^(?:always|only [a-z]+ (?:may|can) (?:have|see|get)|leave [^ ]+ alone|(?:turn|switch) off automatic)',
      '^(?:dung|cam|chi (?:toi|minh))',
      'phai (?:qua )?(?:toi|minh) duyet',
      '(?:khong|dung) (?:gui|chia se|dua cho|cho ai)',
    ].join('|') +
    ")(?![a-z0-9'])",
);

const LONGEST = 300;

/** In a language in which no rules are read. */
export function keepsElsewhere(text: string): boolean {
  const said = text.slice(0, LONGEST).normalize('NFC');
  return (
    KEEPS.test(fold(foldLatinSpecials(said)).replace(/[’ʼ]/g, "'")) || WITHOUT_WORDS.test(said.toLowerCase())
  );
}

export function seemsToKeep(text: string): boolean {
  const said = fold(text.slice(0, LONGEST).normalize('NFC')).replace(/[’ʼ]/g, "'");
  return LOOSELY.test(said.trim().replace(/[.!]+$/, ''));
}
