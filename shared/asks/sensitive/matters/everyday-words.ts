// What people write to each other about all day: orders, offers, repairs, meetings, parties, trips. A letter that names somebody and speaks of none
// of these may be about them.

import { termFinder } from './terms-at.ts';

/** Beginnings of words, and phrases, as in the list of private matters. */
const EVERYDAY = [
  // English
  'your room|booked|reserved for you|new opening hours|dear parents,|dear parents\n|packed lunch|zoo$|swimming|yoga|fitness|football|chess|lesson|mend it|mend the|fee:|fees$|your order|order no|orders|order is|deliver|invoice|quote for|quotation|our offer|offer for|enquiry|price|discount|customer|shop$|store$|warehouse stock|warranty|subscription|repair|install|boiler|painting|paint your|furniture|sofa|chair|kitchen|window|garden|lift is|the lift|parking|parcel|keys|meeting|minutes$|agenda|party|invit|celebrat|concert|rehearsal|choir|trip|tour$|guided|course$|workshop|training|match$|tournament|open day|train$|train leaves|flight|ticket|platform|menu|recipe|cake|dinner|evening$|newsletter|launch|website|server|software|project|brochure|contract for the|copier|coffee|tea at|rent your|for sale|bedrooms|museum|exhibition|film|fair$|rota|battery|engine|bike|tyre|wi-fi|web shop|welcome to',
  // German
  'ihr zimmer|reserviert|gebucht|neue öffnungszeiten|liebe eltern,|zoo$|schwimmen|yoga|fußball|schach|nachhilfe ab|geliefert|repariert|bestellt|bestell|liefer|rechnung|angebot|anfrage|preis$|preise|kunde|geschäft$|laden$|garantie|abonnement|reparatur|einbau|bauen sie|heizung|aufzug|fliesen|teppich|möbel|vorhäng|kissen|küche$|fenster|garten|parkplatz|paket|schlüssel|sitzung|besprechung|protokoll|tagesordnung|versammlung|fest$|sommerfest|grillfest|feier|einlad|konzert|probe$|chor$|ausflug|umzug|führung|kurs$|kochkurs|schulung|turnier|zug$|flug$|fahrkarte|speisekarte|rezept$|kuchen|newsletter|webseite|homepage|projekt|prospekt|wartungsvertrag|mobilfunkvertrag|kaffee|bauarbeiten|baustelle|druck prüfen|wand ab|zu verkaufen|museum|ausstellung|elternabend|foto|batterie|wagen$|fahrrad|treppenhaus|willkommen|stellenanzeige|wir suchen|beraten|termine nach|erstgespräch|griff',
  // French
  'votre chambre|réservé|chers parents,|zoo$|natation|yoga|football|échecs|commande|livraison|livré|facture$|devis|prix|remise|client|magasin|boutique|garantie|abonnement|réparé|réparation|installation|plombier|chaudière|peinture|canapé|chaise|meuble|cuisine|fenêtre|jardin|ascenseur|parking|colis|clé|réunion|ordre du jour|fête|invit|concert|répétition|théâtre|sortie|voyage|visite guid|cours de|stage|séminaire|tournoi|train|vol$|billet|menu$|recette|gâteau|boissons|newsletter|site web|nouveau site|projet|portail|camion|à vendre|musée|exposition|enceinte bluetooth|performance énergétique|club$|vélo|bienvenue|pharmacie',
  // Spanish
  'su habitación|reservad|estimados padres:|zoo$|natación|yoga|fútbol|ajedrez|su pedido|el pedido|pedidos|entrega|factura$|presupuesto|precio|descuento|cliente|tienda|garantía|suscripción|repar|instal|fontaner|caldera|pintura|sofá|silla|mesas|mueble|cocina|ventana|jardín|huerto|ascensor|aparcamiento|paquete|llaves|llave del|reunión|orden del día|fiesta|invita|concierto|ensayo|teatro|excursión|viaje|visita guiada|curso$|taller|torneo|tren$|vuelo|billete|menú|receta$|tarta|boletín|página web|proyecto|obra$|obras$|tubería|lavadora|se vende|museo|exposición|bicicleta|licencia de obras|gastos|bienvenid|aviso a los vecinos|agua$',
  // Italian
  'la sua camera|prenotat|gentili genitori,|zoo$|nuoto|yoga|calcio|scacchi|ordine$|ordini|consegna|fattura|preventivo|prezzo|sconto|cliente|negozio|garanzia|abbonamento|ripar|installa|idraulico|caldaia|piastrelle|divano|sedia|mobili|armadio|cucina|finestr|giardino|orto$|ascensore|parcheggio|pacch|chiavi|riunione|festa|invit|concerto|prove$|recita|gita|viaggio|visita guidata|corso di|torneo|treno|volo$|biglietto|ricetta|torta|vino|sito|progetto|lavori|vendesi|museo|mostra di|bici|benvenut|condomini',
  // Dutch
  'uw kamer|geboekt|beste ouders,|dierentuin|zwemmen|yoga|voetbal|schaken|bestelling|besteld|geleverd|gerepareerd|lever|factuur|offerte|prijs|korting|klant|winkel|garantie|abonnement|repar|install|loodgieter|ketel|verf|stoel|meubel|keuken|raam|ramen|tuin|lift$|parkeer|pakket|sleutel|vergadering|notulen|agenda|feest|borrel|uitnodig|concert|repetitie|toneel|uitje|reis$|rondleiding|cursus|toernooi|trein|vlucht|kaartje|menu$|recept$|taart|hapjes|koffie|nieuwsbrief|website|project|schoonmaak|te koop|museum|tentoonstelling|fiets|ouderavond|welkom',
  // Portuguese
  'encomenda|entrega|fatura|orçamento|preço|desconto|cliente|loja|garantia|assinatura|repar|instal|canalizador|caldeira|pintura|sofá|cadeira|mesa|estante|móveis|cozinha|janela|jardim|horta|elevador|estacionamento|chaves|reunião|festa|convite|convid|concerto|ensaio|teatro|passeio|viagem|visita guiada|curso$|torneio|comboio|voo$|bilhete|ementa|receita$|bolo|site|projeto|obras|vende-se|museu|exposição|bicicleta|bem-vind|jantar',
  // Polish, Czech, Slovak
  'zamówieni|dostaw|faktur|ofert|cena$|cenę|rabat|klient|sklep|gwarancj|naprawa|remont|montaż|krzesł|sofa$|mebl|kuchni|okno|okna|ogród|winda|parking|paczk|klucze|spotkanie w sprawie|zebranie|impreza|przyjęcie|zapras|koncert|próba chóru|wycieczk|podróż|kurs$|turniej|pociąg|lot$|bilet|przepis|ciasto|strona internetowa|projekt|wiertarka|rower|wystawa|muzeum|witamy|' +
    'objednáv|dodáv|dodá|nabídk|ponuk|sleva|zákazn|obchod|záruka|oprav|židle|nábytek|kuchyň|okno$|zahrad|výtah|balík|klíče|schůze|oslava|pozván|výlet|vlak|vstupenk|recept$|lampa',
  // Russian and other Slavic languages, in Cyrillic
  'заказ|достав|привезут|счёт-фактура|счет-фактура|смет|предложени|цена|скидк|клиент|магазин|гаранти|ремонт|установк|диван|стол$|стул|мебел|кухн|окно|окна|сад$|лифт|парковк|посылк|ключ|собрани|совещани|праздник|приглаш|концерт|репетици|экскурси|поездк|курс$|турнир|поезд|рейс|билет|рецепт$|торт|сайт|проект|музей|выставк|велосипед',
  // Nordic languages
  'beställ|bestill|leverans|levering|faktura|offert$|tilbud|pris$|priser|rabatt|rabat$|kund$|kunde|butik|garanti|reparat|möbl|møbl|soffa|sofa|stol$|kök$|köket|køkken|kjøkken|fönster|vindu|trädgård|hiss$|elevator|parkering|paket|pakke|nyckl|nøgle|nøkkel|möte|møde|møte|fest$|sommerfest|inbjud|invit|indbyd|konsert|koncert|resa|rejse|utflykt|kurs$|kursus|tåg|tog$|biljett|billet|recept$|oppskrift|kaffe|bullar|ritning|cykl|sykkel|dugnad|träning|' +
    'tilau|toimitu|lasku$|tarjou|hinta|alennu|asiakas|myymäl|takuu|korjau|sohva|tuoli|keittiö|ikkun|puutarha|hissi|pysäköint|paketti|avaim|kokous|juhla|kutsu|konsertti|retki|kurssi|juna$|lippu|resepti$|kahvi|talkoot|pyörä',
  // Hungarian, Romanian, Greek, Turkish
  'rendelés|szállít|számla|ajánlat|ár$|kedvezmény|bolt|garancia|javítás|bútor|konyha|ablak|kert|lift$|csomag|kulcs|értekezlet|meghív|koncert|kirándul|vonat|jegy|recept$|comand|livr|factur|ofert|prețul|prețuri|reducere|magazin|garanți|repar|mobilă|bucătări|fereastr|grădin|lift$|pachet|chei|ședinț|petrecer|invita|concert|excursi|tren$|bilet|rețet|flori|' +
    'παραγγελ|παράδοσ|τιμολόγ|προσφορ|τιμή|έκπτωσ|πελάτ|κατάστημα|εγγύησ|επισκευ|έπιπλ|κουζίν|παράθυρ|κήπο|ασανσέρ|δέμα|κλειδι|συνάντησ|γιορτή|πρόσκλησ|συναυλί|εκδρομ|τρένο|εισιτήρι|συνταγή$|' +
    'sipariş|teslim|fatura|teklif|fiyat|indirim|müşteri|mağaza|dükkan|garanti|tamir|montaj|koltuk|masa$|mobilya|mutfak|pencere|perde|halı|dolab|bahçe|asansör|otopark|kargo|anahtar|toplantı|parti$|davet|konser|gezi|kurs$|tren$|bilet|tarif$|proje',
  // Vietnamese, Indonesian
  'đơn hàng|đặt hàng|giao hàng|sẽ giao|hóa đơn|báo giá|giá$|giảm giá|khách hàng|cửa hàng|bảo hành|sửa chữa|lắp đặt|ghế|bếp|cửa sổ|vườn|tưới cây|thang máy|bưu kiện|chìa khóa|cuộc họp|họp$|tiệc|mời$|chuyến đi|khóa học|tàu$|vé$|công thức|' +
    'pesanan|kirim|faktur|penawaran|harga|diskon|pelanggan|toko|garansi|perbaikan|kursi|dapur|jendela|taman|paket|kunci|rapat|pesta|undang|konser|kursus|kereta|tiket|resep$|proyek',
];
const finder = termFinder(EVERYDAY.join('|'));
const ELSEWHERE =
  /注文|お届け|配送|納品|請求書|見積|価格|割引|お客様|店舗|修理|工事|ソファ|椅子|会議|打ち合わせ|資料|宴会|招待|旅行|電車|切符|集合|주문|배송|배달|도착|청구서|견적|가격|할인|고객|매장|수리|공사|소파|의자|회의|모임|초대|여행|기차|订单|訂單|送到|快递|快遞|发票|發票|报价|報價|价格|價格|折扣|客户|商店|维修|維修|修电梯|修剪|安装|沙发|椅子|会议|會議|聚会|邀请|旅行|火车|طلبك|طلبية|توصيل|فاتورة|عرض سعر|السعر|خصم|متجر|إصلاح|اجتماع|حفل|دعوة|رحلة|قطار|तुम्हारा ऑर्डर|ऑर्डर|डिलीवरी|बिल|कीमत|दुकान|मरम्मत|बैठक|निमंत्रण|यात्रा|הזמנה|משלוח|חשבונית|הצעת מחיר|מחיר|הנחה|חנות|תיקון|פגישה|ישיבה|מסיבה|טיול|רכבת/u;

/** Whether a folded text speaks of everyday things. `starts`: where its words begin. */
export function isEveryday(folded: string, starts: readonly number[]): boolean {
  return ELSEWHERE.test(folded) || starts.some((at) => finder(folded, at));
}
