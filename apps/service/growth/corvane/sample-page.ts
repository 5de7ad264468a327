/** A landing page as the agent writes one: whole, and with nothing that it would have to load. */
export const PLANT_PAGE = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Yellow leaves? It is the water</title>
<style>
  body { margin: 0; background: #f3f1e7; color: #22301f; font: 20px/1.55 Georgia, serif; }
  header { display: grid; grid-template-columns: 1.1fr 1fr; gap: 56px; align-items: center; padding: 72px 80px; }
  h1 { margin: 0 0 20px; font-size: 66px; line-height: 1.05; letter-spacing: -0.02em; }
  p { margin: 0 0 28px; max-width: 28em; }
  .start { display: inline-block; padding: 16px 28px; border-radius: 99px; background: #2f5d34; color: #fff; font-weight: 600; text-decoration: none; }
  ol { margin: 0; padding: 28px 32px; border-radius: 20px; background: #fff; box-shadow: 0 18px 50px #22301f1f; list-style: none; }
  li { display: flex; justify-content: space-between; padding: 14px 0; border-bottom: 1px solid #22301f1a; }
  li:last-child { border: 0; color: #a05a12; }
  section { display: grid; grid-template-columns: repeat(3, 1fr); gap: 40px; padding: 56px 80px; background: #dfe6d2; }
  h2 { margin: 0 0 8px; font-size: 26px; }
  section p { margin: 0; font-size: 18px; }
</style>
<header>
  <div>
    <h1>Yellow leaves? It is the water.</h1>
    <p>Write down each watering in two seconds. After a week your plant’s diary shows what it needs, and what you gave it.</p>
    <a class="start" href="#start">Start a diary</a>
  </div>
  <ol>
    <li><span>Monday</span><span>Watered, 200 ml</span></li>
    <li><span>Wednesday</span><span>Watered, 200 ml</span></li>
    <li><span>Thursday</span><span>Watered, 300 ml</span></li>
    <li><span>Friday</span><span>Three yellow leaves</span></li>
  </ol>
</header>
<section id="start">
  <div><h2>No account</h2><p>It begins with the first plant. Who you are can wait.</p></div>
  <div><h2>No advice</h2><p>Only what you have written down, side by side.</p></div>
  <div><h2>No alarm</h2><p>A plant that is well doesn’t call you.</p></div>
</section>
</html>`;
