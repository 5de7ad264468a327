// What stands on the things in the demo's photos: each is a page that a browser draws, and Blender lays it on a thing.
// The sample library says of each photo what can be read on it.

export interface Paper {
  /** Which one it is seen on. */
  photo: string;
  /** In pixels. */
  size: readonly [width: number, height: number];
  look?: string;
  body: string;
}

const rows = (lines: readonly (readonly [what: string, much: string])[]): string =>
  lines.map(([what, much]) => `<p class="row"><span>${what}</span><span>${much}</span></p>`).join('');

const bars = (height: number, width = '100%'): string =>
  `<div style="height:${height}px;width:${width};margin:0 auto;background:repeating-linear-gradient(90deg,#222 0 4px,transparent 4px 7px,#222 7px 9px,transparent 9px 15px,#222 15px 22px,transparent 22px 25px,#222 25px 28px,transparent 28px 36px)"></div>`;

const TILL = `body{font:500 38px/1.45 'JetBrains Mono';color:#2f2f36;background:#f7f5ef;padding:56px 44px}
h1{font-size:72px;text-align:center;margin:0}.mid{text-align:center}.total{font-size:50px;font-weight:700}hr{border:0;border-top:3px dashed #777;margin:26px 0}`;

const BY_HAND = `body{font:500 54px/1.35 Caveat;color:#26395f}h1{font-size:84px;margin:0 0 20px}`;

export const PAPERS: Readonly<Record<string, Paper>> = {
  'till-receipt': {
    photo: 'everyday-01',
    size: [800, 1420],
    look: TILL,
    body: `<h1>KRÜGER</h1><p class="mid">PAINT &amp; TOOLS<br>Fish Market 14 · Hamburg</p><hr>
      ${rows([
        ['Wall paint matt 10 l', '64.90'],
        ['Roller 25 cm', '9.50'],
        ['Masking tape 2 x 3.80', '7.60'],
      ])}<hr><div class="total">${rows([['TOTAL EUR', '82.00']])}</div>
      ${rows([
        ['Card', '82.00'],
        ['incl. VAT 19 %', '13.09'],
      ])}<hr><p class="mid">Exchange within 30 days<br>with this receipt. Thank you!</p><br>${bars(110, '80%')}`,
  },
  'couch-receipt': {
    photo: 'receipt-couch',
    size: [800, 1380],
    look: TILL,
    body: `<h1>NORD SOFA</h1><p class="mid">Furniture · Elbe Road 90</p><hr>
      ${rows([
        ['Sofa "Lund"', ''],
        ['3 seats, grey wool', '1,290.00'],
        ['Delivery', '59.00'],
      ])}<hr><div class="total">${rows([['TOTAL EUR', '1,349.00']])}</div>
      ${rows([['Card', '1,349.00']])}<hr><p class="mid"><b>Guarantee 5 years</b><br>Please keep this receipt.</p><br>${bars(100, '80%')}`,
  },
  whiteboard: {
    photo: 'everyday-02',
    size: [1500, 1000],
    look: `${BY_HAND}body{background:#f4f6f6;padding:70px 100px;font-size:84px;line-height:1.2}h1{font-size:130px;color:#b3262e}.b{color:#1d4f9f}.g{color:#1e7145}
      u{text-decoration-thickness:6px}p{margin:0 0 14px}`,
    body: `<h1><u>Spring fair</u> &nbsp;<span style="font-size:96px">26 April, 10:00</span></h1>
      <p class="b" style="transform:rotate(-1deg)">24 stands</p><p class="b">Poster &nbsp;✓</p><p class="b" style="transform:rotate(.6deg)">Ferry sign → <u>Ben</u></p>
      <p class="g" style="margin:46px 0 0 260px;transform:rotate(-1.5deg);border:6px solid;border-radius:50px/70px;display:inline-block;padding:14px 50px">Rain plan: old customs hall</p>`,
  },
  'meter-face': {
    photo: 'everyday-03',
    size: [1000, 1000],
    look: `body{background:#e9e9e4;color:#222;font:500 34px/1.4 Inter;padding:60px;text-align:center}
      .lcd{background:#aab79a;border:10px solid #55584f;border-radius:12px;font:700 118px/1.5 'JetBrains Mono';letter-spacing:4px;color:#1d241a;margin:50px 0 14px}`,
    body: `<b style="font-size:48px">Electricity meter</b><div class="lcd">048213.6</div><b style="font-size:56px">kWh</b>
      <p>3 × 230/400 V &nbsp; 5(60) A &nbsp; 50 Hz</p><br>${bars(90, '70%')}<p style="font-size:44px"><b>No. 4471 2093</b></p><p style="font-size:26px">1,000 imp/kWh &nbsp; Class A</p>`,
  },
  'parking-ticket': {
    photo: 'everyday-04',
    size: [700, 1000],
    look: `body{background:#fbfaf5;font:500 40px/1.4 Inter;color:#1b1b22;padding:0 50px;text-align:center}h1{background:#1d4f9f;color:#fff;margin:0 -50px 40px;padding:36px;font-size:60px}
      .big{font:700 170px/1.1 Inter}`,
    body: `<h1>P &nbsp;PARKING</h1>Fish Market · Zone 4<p style="margin:50px 0 0">valid until</p><div class="big">16:42</div><p style="font-size:52px"><b>Paid €3.50</b></p><hr><p style="font-size:32px">Place it behind the windscreen,<br>so that it can be read.</p>`,
  },
  'medicine-front': {
    photo: 'everyday-05',
    size: [1200, 500],
    look: `body{background:linear-gradient(#fff 72%,#1c7c7d 72% 76%,#e2f1ef 76%);font:500 44px/1.3 Inter;color:#153c40;padding:56px 70px}h1{font-size:116px;margin:0;letter-spacing:-3px}`,
    body: `<h1>Cetirizine <span style="color:#1c7c7d">10 mg</span></h1><p style="margin:8px 0 26px">For hay fever. One tablet a day.</p><b>20 tablets</b>`,
  },
  'medicine-top': {
    photo: 'everyday-05',
    size: [1200, 260],
    look: `body{background:#e2f1ef;font:600 64px/1.2 Inter;color:#153c40;padding:80px 70px}`,
    body: `Cetirizine 10 mg &nbsp; <span style="font-weight:400;font-size:44px">20 tablets</span>`,
  },
  'wifi-card': {
    photo: 'everyday-06',
    size: [1050, 700],
    look: `body{background:#fdfbf4;font:500 50px/1.5 Inter;color:#2a2a30;padding:70px 80px}h1{font:600 96px/1 Fraunces;margin:0 0 50px;color:#1d4a5e}code{font:600 58px 'JetBrains Mono'}`,
    body: `<h1>Guest Wi-Fi</h1>Network:<br><code>Harbour guests</code><br><br>Password:<br><code>seagull-lamp-47</code>`,
  },
  'train-ticket': {
    photo: 'everyday-07',
    size: [1500, 660],
    look: `body{background:linear-gradient(90deg,#fffdf8 80%,#e8eef4 80%);font:500 38px/1.35 Inter;color:#1d2430;padding:0}h1{background:#a3202c;color:#fff;font-size:44px;margin:0;padding:26px 60px}
      main{padding:34px 60px;position:relative}b.big{font-size:70px}small{font-size:28px;color:#667}aside{position:absolute;right:30px;top:40px;width:240px}`,
    body: `<h1>TICKET &nbsp;·&nbsp; 2nd class</h1><main><b class="big">Hamburg Hbf → København H</b><br><br>
      <span style="display:grid;grid-template-columns:repeat(4,250px)"><small>Departs</small><small>Coach</small><small>Seat</small><small>Platform</small><b class="big">09:24</b><b class="big">12</b><b class="big">45</b><b class="big">7</b></span><br>
      <small>Passenger</small><br><b style="font-size:48px">Ada Lindqvist</b><aside>${bars(340)}</aside></main>`,
  },
  'business-card': {
    photo: 'everyday-08',
    size: [1020, 660],
    look: `body{background:#fefefc;font:500 40px/1.5 Inter;color:#2c3340;padding:80px;border-left:44px solid #1f6f78}h1{font:600 84px/1.1 Fraunces;margin:0 0 12px}`,
    body: `<h1>Marta Petersen</h1>City events office<br><br><br><br><b>040 66969 214</b><br>Town Hall Market 1, Hamburg`,
  },
  'recipe-card': {
    photo: 'everyday-09',
    size: [1300, 900],
    look: `${BY_HAND}body{padding:44px 70px;background:repeating-linear-gradient(#fbf6e9 0 76px,#b9cbdc 76px 79px);font-size:68px;line-height:79px}h1{font-size:96px;line-height:79px;margin:0 0 79px;color:#a3362a}
      .two{columns:2;column-gap:40px}p{margin:0}`,
    body: `<h1>Cinnamon rolls</h1><div class="two">500 g flour<br>250 ml milk<br>75 g butter<br>80 g sugar<br>21 g yeast<br>cinnamon!</div><p>Knead, rest 1 hour, roll, cut.</p><p><u>200 °C, 12 min</u></p>`,
  },
  'paint-label': {
    photo: 'everyday-11',
    size: [2600, 800],
    look: `body{background:#f3f2ec;font:500 48px/1.3 Inter;color:#26302a;display:flex;justify-content:center;text-align:center}main{width:900px;border-top:110px solid #8fa58a;padding-top:40px}
      h1{font:600 190px/1 Fraunces;margin:0 0 14px;color:#4f6650}`,
    body: `<main><h1>Sage</h1><b style="font-size:92px">4021</b><p>Wall paint, matt</p><b style="font-size:72px">2.5 l</b></main>`,
  },
  'type-plate': {
    photo: 'everyday-12',
    size: [1400, 700],
    look: `body{background:#d9dbdc;font:500 46px/1.45 Inter;color:#17191c;padding:56px 70px;border:6px solid #555}b{font:700 62px 'JetBrains Mono'}`,
    body: `<p style="margin:0 0 20px;font-size:56px"><strong>Washing machine</strong> &nbsp; 7 kg</p>Model<br><b>WM 7340</b><br>Serial no.<br><b>40921 7715</b><p style="font-size:34px">220–240 V~ &nbsp; 50 Hz &nbsp; 2,100 W &nbsp; 10 A &nbsp; IPX4</p>`,
  },
  'key-tag': {
    photo: 'everyday-13',
    size: [700, 420],
    look: `${BY_HAND}body{background:#f4e7b6;padding:70px 40px 0 150px;font-size:170px;line-height:1.1;white-space:nowrap;color:#222}`,
    body: `Cellar 2`,
  },
  'parcel-label': {
    photo: 'everyday-14',
    size: [1200, 900],
    look: `body{background:#fdfdfb;font:500 46px/1.35 Inter;color:#16181c;padding:50px 60px;border:5px solid #222}b{font-size:66px}`,
    body: `To<br><b>Harbour Studio</b><br><b>Harbour Street 7</b><br><b>20457 Hamburg</b><hr style="border:0;border-top:5px solid #222;margin:34px -60px">${bars(200, '90%')}<p style="text-align:center;margin:16px 0 0">Parcel no. <strong>4417 2290 8815</strong></p>`,
  },
  notebook: {
    photo: 'everyday-15',
    size: [1050, 1480],
    look: `${BY_HAND}body{background:radial-gradient(#9aa7b2 3px,transparent 4px) 0 0/52px 52px #faf8f1;padding:110px 90px;font-size:88px;line-height:1.45}h1{font-size:128px}i{display:inline-block;width:48px;height:48px;border:5px solid;border-radius:8px;margin-right:26px}`,
    body: `<h1><u>Thursday</u></h1><i></i>call Kaiser &amp; Brandt<br><i></i>samples to Chiara<br><i></i>pay Nordlicht Print<br><br><span style="color:#a3362a">buy oat milk!</span>`,
  },
  doorbells: {
    photo: 'everyday-16',
    size: [900, 1200],
    look: `body{background:#b9b4a6;font:600 60px/1 Inter;color:#222;padding:70px 60px;display:grid;gap:46px;align-content:center}p{margin:0;background:#fbfaf4;border:5px solid #77705f;border-radius:10px;padding:60px 40px;white-space:nowrap}small{color:#777;margin-right:26px}`,
    body: `<p><small>3</small>Conrad</p><p><small>2</small>Harbour Studio</p><p><small>1</small>Petersen</p><p><small>0</small>Café Anker</p>`,
  },
  'opening-hours': {
    photo: 'everyday-17',
    size: [900, 1200],
    look: `body{background:#1f3a44;color:#f6efdc;font:500 60px/1.6 Inter;padding:90px 80px}h1{font:600 130px/1 Fraunces;margin:0 0 70px}`,
    body: `<h1>Café Anker</h1>${rows([
      ['Tue to Fri', '8 – 18'],
      ['Saturday', '9 – 16'],
      ['Sun, Mon', 'closed'],
    ])}<p style="margin-top:110px;font:500 80px Caveat">Coffee, cake, and the ferry in view</p>`,
  },
  'museum-ticket': {
    photo: 'everyday-18',
    size: [1300, 560],
    look: `body{background:linear-gradient(90deg,#f0b93a 30%,#fcf4df 30%);font:500 46px/1.35 Inter;color:#22303a;padding:60px 60px 0 450px}h1{font:600 88px/1.05 Fraunces;margin:0 0 26px}
      svg{position:absolute;left:60px;top:130px}`,
    body: `<svg width="280" height="300" fill="none" stroke="#22303a" stroke-width="22"><circle cx="140" cy="44" r="30"/><path d="M140 74V270M70 120h140M30 180c10 70 60 90 110 90s100-20 110-90"/></svg>
      <h1>Harbour Museum</h1>2 adults<br><b style="font-size:66px">€18.00</b><p style="font-size:32px">Valid for one day, ships included</p>`,
  },
  'book-1': spine('Type and Paper', '#c44a32', '#fff4e2', 'Space Grotesk'),
  'book-2': spine('The Quiet Harbour', '#20415c', '#e9dfc4', 'Fraunces'),
  'book-3': spine('Bread at Home', '#e8d9b5', '#5a3a22', 'Source Serif 4'),
  'book-4': spine('Wayfinding', '#2f6b57', '#f5f1e6', 'Inter'),
  'plant-label': {
    photo: 'everyday-20',
    size: [600, 900],
    look: `body{background:#fbfaf3;font:500 52px/1.4 Inter;color:#27402f;padding:60px 50px}h1{font:600 150px/1 Fraunces;margin:0 0 40px}`,
    body: `<h1>Pilea</h1><b>Water every<br>7 days</b><br><br>No direct sun`,
  },
  'bulb-box': {
    photo: 'everyday-21',
    size: [700, 1100],
    look: `body{background:linear-gradient(#f6c945 62%,#2b2d35 62%);font:600 62px/1.35 Inter;color:#2b2d35;padding:60px;text-align:center}h1{font-size:200px;line-height:1;margin:0}h2{font-size:120px;margin:20px 0}main{color:#fff;margin-top:140px}`,
    body: `<h1>LED</h1><h2>E27</h2><div style="font-size:90px">8 W</div><main>806 lm<br>2700 K</main>`,
  },
  'floor-plan': {
    photo: 'everyday-22',
    size: [1680, 1188],
    look: `body{background:#fbfbf9;font:600 66px/1.2 Inter;color:#20344a;padding:50px 80px}h1{font-size:62px;margin:0 0 22px}
      main{position:relative;height:900px;border:16px solid #20344a}main div{position:absolute;border:8px solid #20344a;padding:34px;box-sizing:border-box}small{color:#567;font-size:54px}`,
    body: `<h1>Harbour Street 7, second floor <span style="float:right">148 m²</span></h1><main><div style="left:-8px;top:-8px;width:860px;height:864px">Studio<br><small>82 m²</small></div>
      <div style="left:844px;top:-8px;width:652px;height:420px">Meeting<br><small>31 m²</small></div><div style="left:844px;top:404px;width:360px;height:452px">Kitchen<br><small>20 m²</small></div>
      <div style="left:1196px;top:404px;width:300px;height:452px">Store<br><small>15 m²</small></div>
      <svg style="position:absolute;left:690px;top:600px" width="320" height="260" fill="none" stroke="#20344a" stroke-width="5"><path d="M154 20v130H24A130 130 0 0 1 154 20"/></svg></main>`,
  },
  poster: {
    photo: 'everyday-23',
    size: [1000, 1414],
    look: `body{background:#1c2f55;color:#f4cf57;font:500 52px/1.4 Inter;padding:80px}h1{font:600 190px/.95 Fraunces;margin:0}svg{position:absolute;left:0;top:520px}footer{position:absolute;left:80px;right:80px;bottom:64px}`,
    body: `<h1>Book<br>evening</h1><svg width="1000" height="620" fill="#f4cf57"><path d="M390 60h220l90 190H300z"/><path d="M488 250h24v150h-24zM420 400h160v18H420z"/>
      <g fill="none" stroke="#f4cf57" stroke-width="12"><path d="M0 470q60-40 125 0t125 0 125 0 125 0 125 0 125 0 125 0 125 0M60 530q60-40 125 0t125 0 125 0 125 0 125 0 125 0 125 0" /></g></svg>
      <footer><b style="font-size:76px">22 May, 7 pm</b><br>Hall at the harbour. Entry free.</footer>`,
  },
  thermostat: {
    photo: 'everyday-24',
    size: [1000, 1000],
    look: `body{background:#f6f6f4;font:500 230px/1 Inter;color:#33373d;display:grid;place-items:center;align-content:center;text-align:center;letter-spacing:-8px}small{font-size:60px;letter-spacing:0;color:#c8622b}`,
    body: `<small>heating</small>21.5°<small style="color:#8a9099">inside</small>`,
  },
  'router-label': {
    photo: 'router',
    size: [1300, 560],
    look: `body{background:#fbfbfa;font:600 50px/1.3 Inter;color:#0c0d10;padding:34px 60px}b{font:800 92px/1.1 'JetBrains Mono';letter-spacing:-3px}`,
    body: `Wi-Fi name<br><b>HARBOUR-STUDIO</b><br>Wi-Fi key<br><b>4827 1159 3306 7742</b>`,
  },
};

function spine(title: string, ground: string, ink: string, face: string): Paper {
  return {
    photo: 'everyday-19',
    size: [1500, 200],
    look: `body{background:${ground};color:${ink};font:600 104px/200px '${face}';padding:0 110px;white-space:nowrap;border:solid ${ink};border-width:0 10px;margin:0 44px}html{background:${ground}}`,
    body: title,
  };
}
