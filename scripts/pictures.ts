// Draws the pictures that the app ships into public/assets/, and all of them on one sheet, as small
// and as large as people see them: `npm run pictures`. What it draws is kept with the code, so only
// who changes a drawing needs it.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, extname } from 'node:path';
import { launchChromium } from './chromium.ts';
import { displayPictures } from './pictures/displays.ts';
import { healthPictures } from './pictures/health.ts';
import { signPictures } from './pictures/signs.ts';
import { taxiPictures } from './pictures/taxi.ts';

const source = (type: string, content: string | Buffer) =>
  `data:image/${type};base64,${Buffer.from(content).toString('base64')}`;

const folders = [
  { folder: 'public/assets/imgs', pictures: healthPictures, width: 540 },
  { folder: 'public/assets', pictures: taxiPictures, width: 1200 },
  { folder: 'public/assets', pictures: signPictures, width: 128 },
  { folder: 'public/assets/media', pictures: displayPictures, width: 800 },
];

const browser = await launchChromium();
const page = await browser.newPage({ viewport: { width: 1560, height: 1000 } });
const figures: string[] = [];
for (const { folder, pictures, width } of folders) {
  for (const [name, svg] of Object.entries(pictures)) {
    const path = `${folder}/${name}`;
    const isPhoto = extname(name) === '.jpg';
    await page.setContent(`<style>body { margin: 0; background: none }</style>
      <img width="${width}" src="${source('svg+xml', svg)}" />`);
    mkdirSync(dirname(path), { recursive: true });
    await page.locator('img').screenshot({
      path,
      omitBackground: !isPhoto,
      ...(isPhoto ? { type: 'jpeg', quality: 80 } : { type: 'png' }),
    });
    const drawn = readFileSync(path);
    const image = source(isPhoto ? 'jpeg' : 'png', drawn);
    figures.push(`<figure>
      <figcaption>${name}, ${(drawn.length / 1000).toFixed(1)} kB</figcaption>
      <img width="300" src="${image}" /> <img width="90" src="${image}" />
    </figure>`);
  }
}
await page.setContent(`<style>
  body { display: flex; flex-wrap: wrap; gap: 16px; font: 14px sans-serif; }
  figure { margin: 0; }
</style>${figures.join('')}`);
mkdirSync('test-results/sheets', { recursive: true });
writeFileSync('test-results/sheets/pictures.png', await page.screenshot({ fullPage: true }));
console.log('test-results/sheets/pictures.png');
await browser.close();
