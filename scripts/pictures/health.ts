// The pictures of the health check. A worse answer is wetter, redder, more swollen or duller.
import { frontBody, frontHead, kneelingCalf, lyingCalf, sideHead } from './calf.ts';
import { barn, bedding, colours, drawing, stalks } from './scene.ts';

const { coat, coatDark, white, whiteDark, skin, skinDark } = colours;

/** A tall box cuts off both sides of a picture: what counts is drawn small enough to stay. */
const middle = (content: string, left = 36, top = 36) =>
  `<g transform="translate(${left} ${top}) scale(.88)">${content}</g>`;

const attentive = drawing(`${barn(470)}${frontBody}${frontHead({ ears: -6, lids: 0 })}`);

const dull = drawing(`${barn(440, '#c5ced6')}
  <path d="M300 120c-92 0 -140 70 -146 190 -4 90 4 190 14 290h264c10 -100 18 -200 14 -290 -6 -120 -54 -190 -146 -190z" fill="${coatDark}"/>
  <path d="M372 142c46 30 70 90 74 168 1 24 0 50 0 70 -40 -60 -66 -150 -74 -238z" fill="${white}"/>
  <g transform="translate(0 96) rotate(-5 300 300)">${frontHead({ ears: 44, lids: 0.75 })}</g>`);

const lying = drawing(`${barn(400, '#c5ced6')}${lyingCalf({ ears: 30, lids: 0.5 })}`);
const gettingUp = drawing(`${barn(400, '#c5ced6')}${kneelingCalf({ ears: 30, lids: 0.6 })}`);

const neck = `<path d="M-190 520c10 -200 90 -340 250 -430l120 160c-60 60 -60 170 -40 270z" fill="${coat}"/>`;

const calm = drawing(`${barn(470)}
  <g transform="translate(130 130) scale(1.08)">${neck}${sideHead({ ears: -6, lids: 0 })}
    <path d="M306 208q14 -8 26 0t26 0M302 238q12 -7 22 0t22 0" stroke="#6f9dbd" stroke-width="8" fill="none"/>
  </g>`);

/** A bucket with a teat, and how full it is. */
const bucket = (level: number) => `
  <path d="M-99 226h799v26H-99z" fill="#a9b8c3"/><path d="M-99 252h799v7H-99z" fill="#8496a4"/>
  <path d="M402 262v-40q0 -14 14 -14t14 14M494 262v-40q0 -14 14 -14t14 14" stroke="#5a6e82" stroke-width="9" fill="none"/>
  <path d="M384 262h156l-18 176q-2 14 -16 14h-88q-14 0 -16 -14z" fill="#e8f0f5"/>
  <path d="M${402 - 17 * level} ${444 - 170 * level}h${120 + 34 * level}L522 438q-2 14 -16 14h-88q-14 0 -16 -14z" fill="#fffdf3"/>
  <path d="M${402 - 17 * level} ${444 - 170 * level}h${120 + 34 * level}" stroke="#e5d9a8" stroke-width="7"/>
  <path d="M384 262h156l-18 176q-2 14 -16 14h-88q-14 0 -16 -14z" fill="none" stroke="#5a6e82" stroke-width="9"/>
  <path d="M404 404l-22 -10 -36 -8q-16 -2 -18 9t12 16l38 12 28 12z" fill="#d0563c" stroke="#97351f" stroke-width="5"/>`;

const atBucket = (level: number, calf: string, wall?: string) =>
  drawing(barn(500, wall) + middle(bucket(level) + calf, 12, 72));

const drinksAll = atBucket(
  0.06,
  `
  <g transform="translate(104 214) scale(.9) rotate(2)">${neck}${sideHead({ ears: -8, lids: 0, mouth: 'M290 232q-30 14 -68 4' })}</g>`,
);
const drinksSome = atBucket(
  0.5,
  `
  <g transform="translate(66 160) scale(.9)">${neck}${sideHead({ ears: 16, lids: 0.35 })}</g>
  <path d="M322 404q-12 20 0 26t0 -26M340 432q-10 16 0 22t0 -22" fill="#fffdf3" stroke="#cfc28c" stroke-width="4"/>`,
);
const drinksNothing = atBucket(
  0.92,
  `
  <g transform="translate(306 288) scale(-.86 .86) rotate(14)">
    <path d="M150 250c-10 40 0 100 20 200l-220 40c-50 -160 -40 -310 40 -380 30 -26 60 -40 110 -40z" fill="${coat}"/>
    ${sideHead({ ears: 34, lids: 0.7 })}</g>`,
  '#c5ced6',
);

const onBedding = (content: string) => drawing(bedding + middle(content));

const firm = onBedding(`
  <ellipse cx="304" cy="404" rx="214" ry="44" fill="#a5803c" opacity=".5"/>
  <g fill="#7b5524" stroke="#503410" stroke-width="8">
    <path d="M104 358c-6 -40 30 -58 70 -60 44 -22 210 -24 250 0 42 0 76 26 70 62 -4 32 -44 42 -76 40 -32 20 -76 14 -102 6 -32 14 -78 14 -106 -4 -54 8 -102 -8 -106 -44z"/>
    <path d="M138 286c-4 -36 34 -52 68 -54 42 -20 130 -16 158 8 32 2 52 22 46 48 -6 28 -40 32 -66 28 -30 16 -64 12 -84 2 -46 14 -118 8 -122 -32z"/>
    <path d="M344 256c2 -24 36 -34 64 -28 30 6 56 24 50 50 -6 24 -40 28 -64 20 -30 -4 -52 -18 -50 -42z"/>
  </g>
  <path d="M168 270q20 -18 56 -18M134 342q20 -20 54 -20M376 246q16 -8 34 -2" stroke="#a8824a" stroke-width="10" fill="none"/>
  <path d="M318 406q-14 -18 -4 -42M212 402q4 -22 -8 -36M260 316q-10 -16 0 -34M420 398q10 -16 4 -34M330 304q8 -14 2 -28M420 298q-2 -14 6 -22" stroke="#503410" stroke-width="7" fill="none"/>`);

const pasty = onBedding(`
  <ellipse cx="306" cy="400" rx="222" ry="66" fill="#a5803c" opacity=".5"/>
  <path d="M88 350c-4 -52 44 -74 92 -92 40 -16 70 -34 122 -34s86 14 126 34c48 20 90 42 86 94 -4 66 -100 94 -212 94s-210 -28 -214 -96z" fill="#8a6824"/>
  <path d="M132 342c-2 -40 40 -54 82 -70 30 -12 54 -22 88 -22s62 10 94 24c40 16 78 32 74 70 -4 46 -80 66 -168 66s-166 -22 -170 -68z" fill="#9c782d"/>
  <path d="M206 322c0 -28 50 -44 96 -44s96 14 94 44c-4 28 -46 40 -96 40s-94 -12 -94 -40z" fill="#ad883a"/>
  <path d="M170 306q30 -24 70 -34M250 300q30 -10 62 -8M400 396q34 -8 50 -28" stroke="#d3b269" stroke-width="10" fill="none"/>
  <path d="M150 372q50 38 150 38t150 -38M222 342q30 22 78 22t80 -22" stroke="#6f5116" stroke-width="7" fill="none"/>`);

const loose = onBedding(`
  <path d="M84 336c-10 -60 60 -76 110 -92 50 -20 100 -54 160 -38 50 12 60 40 108 56 50 16 76 50 60 98 -16 44 -76 40 -118 62 -50 26 -110 44 -164 24 -40 -14 -60 -30 -100 -38 -36 -8 -50 -34 -56 -72z" fill="#93731f"/>
  <path d="M102 326c-8 -46 56 -62 104 -78 48 -18 96 -46 148 -34 44 12 56 40 104 56 44 14 58 40 46 78 -14 36 -70 34 -110 54 -48 24 -100 38 -150 20 -38 -14 -60 -28 -98 -36 -30 -8 -40 -28 -44 -60z" fill="#c29d36"/>
  <path d="M174 302q50 -34 110 -46M330 392q70 -14 110 -46M220 340q20 -12 46 -16" stroke="#f3e2a2" stroke-width="14" fill="none"/>
  <circle cx="492" cy="456" r="18" fill="#a9862a"/><circle cx="124" cy="448" r="12" fill="#a9862a"/>`);

const watery = onBedding(`
  <path d="M44 316c-10 -90 70 -120 150 -140 90 -24 160 -50 240 -14 90 36 134 90 124 170 -10 90 -90 130 -174 150 -90 20 -170 20 -240 -20 -60 -36 -92 -80 -100 -146z" fill="#9a7a35" opacity=".6"/>
  <path d="M104 318c0 -60 60 -80 120 -96 70 -20 130 -20 180 10 60 30 96 60 86 110 -10 60 -80 80 -140 90 -80 12 -130 4 -180 -26 -40 -26 -66 -50 -66 -88z" fill="#d9cb55" opacity=".85"/>
  <g opacity=".9">${stalks(190, 440, 40, 200)}</g>
  <path d="M180 292q40 -28 96 -32M330 394q60 -8 92 -38M226 356q20 10 48 10" stroke="#fffde9" stroke-width="13" fill="none"/>
  <path d="M76 470a15 15 0 1 0 1 0M520 460a19 19 0 1 0 1 0M470 142a13 13 0 1 0 1 0M118 150a10 10 0 1 0 1 0" fill="#cdbd4c"/>`);

/** The belly from the side, between fore and hind legs. */
const navel = (content: string) =>
  drawing(`${barn(470)}
  <path d="M0 0h600v250c-30 50 -90 74 -160 82 -90 12 -190 12 -280 0 -70 -8 -130 -32 -160 -82z" fill="${coat}"/>
  <path d="M92 318c30 -40 40 -90 90 -110 36 -16 60 -50 110 -54 60 -4 90 30 126 52 44 26 60 70 92 112 -20 8 -44 12 -70 14 -90 12 -190 12 -280 0 -26 -2 -48 -6 -68 -14z" fill="${white}"/>
  <path d="M0 150h70c20 140 8 300 0 450H0zM600 150h-70c-20 140 -8 300 0 450h70z" fill="${coatDark}"/>
  <path d="M170 300l10 18M214 296l6 20M386 296l-6 20M430 300l-10 18M240 240l4 18M356 240l-4 18M300 200v18" stroke="${whiteDark}" stroke-width="6"/>
  ${content}`);

const dryNavel = navel(`
  <path d="M252 338q10 -26 48 -26t48 26q-20 22 -48 22t-48 -22z" fill="${skin}"/>
  <path d="M300 346c-10 30 6 46 0 72s-8 30 -2 48" stroke="#6f4a30" stroke-width="19" fill="none"/>
  <path d="M296 362c-4 20 8 34 2 52s-6 24 -3 36" stroke="#a67f5f" stroke-width="6" fill="none"/>`);
const thickNavel = navel(`
  <path d="M222 330c16 -30 44 -42 78 -42s62 12 78 42c-4 40 -26 74 -46 88h-64c-20 -14 -42 -48 -46 -88z" fill="#e38f7d"/>
  <path d="M246 338q8 36 26 56" stroke="#f8cbbf" stroke-width="11" fill="none"/>
  <path d="M270 408q30 14 60 0c4 30 -10 40 -8 72q-22 12 -40 0c0 -30 -12 -40 -12 -72z" fill="#7d4f34"/>
  <path d="M292 424c-2 20 4 30 4 50" stroke="#ad7b5b" stroke-width="7" fill="none"/>`);
const soreNavel = navel(`
  <linearGradient id="sore" x2="0" y2="1"><stop stop-color="#eaa08f"/><stop offset=".45" stop-color="#cf5243"/><stop offset="1" stop-color="#a83228"/></linearGradient>
  <path d="M176 328c20 -66 70 -92 124 -92s104 26 124 92c-14 12 -22 20 -30 36 -10 34 -24 62 -44 76 -14 10 -32 14 -50 14s-36 -4 -50 -14c-20 -14 -34 -42 -44 -76 -8 -16 -16 -24 -30 -36z" fill="url(#sore)"/>
  <path d="M230 336q6 42 32 70M256 300q18 -12 38 -14" stroke="#ffc2b4" stroke-width="13" fill="none"/>
  <path d="M260 430q40 20 80 0c2 26 -12 36 -10 64q-30 18 -60 0c2 -28 -12 -38 -10 -64z" fill="#6f2f22"/>
  <path d="M280 444c2 34 -8 44 -2 64s18 4 18 -8c0 -14 8 -14 10 4 2 24 -4 40 8 44s14 -18 10 -38 6 -40 6 -64q-24 8 -50 -2z" fill="#ecd873" stroke="#b99d34" stroke-width="4"/>`);

interface EyeLook {
  /** How wide it is open, from 0 to 1. */
  open: number;
  rim: string;
  swelling?: number;
  below: string;
  above?: string;
}

/** The left eye close by; the nose is to the left. */
function eye({ open, rim, swelling = 0, below, above = '' }: EyeLook): string {
  const top = 292 - 150 * open;
  const bottom = 306 + 112 * open;
  const upper = `M146 334C186 ${top} 392 ${top - 26} 456 286`;
  const shape = `${upper}C430 ${bottom} 230 ${bottom + 26} 146 334z`;
  let hair = '';
  for (let index = 0; index < 90; index++) {
    const x = ((index * 0.5698) % 1) * 620 - 10;
    const y = ((index * 0.7549) % 1) * 620 - 10;
    hair += `M${x.toFixed(0)} ${y.toFixed(0)}l${((x - 300) / 14).toFixed(0)} ${(18 + (y - 300) / 22).toFixed(0)}`;
  }
  const lashes = [0.12, 0.24, 0.36, 0.48, 0.6, 0.72, 0.84].map((place) => {
    const rest = 1 - place;
    const at = (a: number, b: number, c: number, d: number) =>
      rest ** 3 * a + 3 * rest ** 2 * place * b + 3 * rest * place ** 2 * c + place ** 3 * d;
    const x = at(146, 186, 392, 456);
    const y = at(334, top, top - 26, 286);
    return `M${x.toFixed(0)} ${y.toFixed(0)}q${((place - 0.5) * 30).toFixed(0)} -22 ${((place - 0.42) * 110).toFixed(0)} -46`;
  });
  return drawing(`<rect width="600" height="600" fill="#664c3c"/>
    <path d="${hair}" stroke="#7d6150" stroke-width="6"/>
    <path d="M0 0h70c30 120 -10 240 10 360 10 80 -20 160 -30 240H0z" fill="${white}"/>
    <path d="M${150} ${top + 26}C210 ${top - 50} 390 ${top - 70} 470 ${top + 70}" stroke="#463227" stroke-width="12" fill="none"/>
    ${below}
    ${swelling ? `<path d="${shape}" fill="none" stroke="${rim}" stroke-width="${46 + swelling}" opacity=".55"/>` : ''}
    <path d="${shape}" fill="none" stroke="${swelling ? rim : '#241813'}" stroke-width="34"/>
    <clipPath id="eye"><path d="${shape}"/></clipPath>
    <g clip-path="url(#eye)">
      <rect width="600" height="600" fill="${swelling ? '#e79a8c' : '#e6dcd2'}"/>
      <circle cx="306" cy="286" r="122" fill="#2a1a12"/>
      <circle cx="306" cy="286" r="104" fill="#4b3020"/>
      <ellipse cx="306" cy="286" rx="84" ry="58" fill="#0d0806"/>
      <path d="M130 300q40 0 50 34t-30 30z" fill="${rim}"/>
      <ellipse cx="268" cy="${286 - 52 * open}" rx="28" ry="20" fill="#fff" opacity="${open}"/>
      <circle cx="352" cy="${286 + 46 * open}" r="9" fill="#fff" opacity=".7"/>
    </g>
    <path d="${lashes.join('')}" stroke="#1c120e" stroke-width="9" fill="none"/>
    ${above}`);
}

const clearEye = eye({ open: 1, rim: '#d98d80', below: '' });
const tearyEye = eye({
  open: 0.95,
  rim: '#d4705f',
  below: `<path d="M140 330c-34 60 -24 130 -34 214q22 22 44 0c0 -90 10 -140 30 -180z" fill="#3a2a22"/>
    <path d="M138 366c-16 50 -12 100 -14 160" stroke="#b9d7e6" stroke-width="22" fill="none"/>`,
  above: `<path d="M146 338q-22 34 -4 44t14 -24z" fill="#d6ebf5"/>`,
});
const swollenEye = eye({
  open: 0.66,
  rim: '#c65a4c',
  swelling: 50,
  below: `<path d="M130 320c-50 70 -40 150 -52 240q44 30 88 0c0 -90 20 -140 60 -180z" fill="#3a2a22"/>`,
  above: `<path d="M150 344c-40 40 -36 110 -40 190" stroke="#dfe3d2" stroke-width="24" fill="none"/>
    <path d="M142 336q-34 30 -14 54t40 -28z" fill="#eef0df"/>`,
});
const crustedEye = eye({
  open: 0.42,
  rim: '#b8443a',
  swelling: 64,
  below: `<path d="M130 320c-60 70 -50 150 -62 250q60 30 120 0c0 -90 40 -140 90 -180z" fill="#3a2a22"/>`,
  above: `<path d="M150 330c-60 20 -70 90 -62 140 6 40 -10 70 10 84 26 16 34 -20 36 -50 2 -34 14 -40 18 -14 2 26 30 30 32 -2 2 -44 10 -70 50 -90 50 -22 130 -14 180 -60 16 -16 0 -30 -24 -20 -60 24 -140 24 -190 12 -20 -6 -34 -6 -50 0z" fill="#dfc355" stroke="#a5852a" stroke-width="6"/>
    <path d="M196 262q20 -20 40 -6t-14 22 -26 -16zM290 238q24 -14 38 2t-18 18 -20 -20zM376 250q20 -8 28 8t-18 12 -10 -20z" fill="#b08c35" stroke="#7f6220" stroke-width="5"/>
    <path d="M118 390q-10 40 -4 70M210 376q40 -18 80 -20" stroke="#f6e8a6" stroke-width="9" fill="none"/>`,
});

/** The nose close by, and what runs from it. */
const nose = (content: string) =>
  drawing(`${barn(520)}
  <g transform="translate(-408 -690) scale(2.36)">${frontBody}${frontHead({ ears: 0, lids: 0 })}
    <path d="M282 392v.1M296 388v.1M310 391v.1M289 402v.1M303 401v.1M316 402v.1M297 412v.1M284 414v.1M310 413v.1" stroke="${skinDark}" stroke-width="4" opacity=".6"/>
    ${content}</g>`);

const cleanNose = nose('');
const slimyNose = nose(`
  <path d="M252 402c8 10 24 12 32 4 4 12 0 22 4 32 2 8 -6 10 -8 4 -2 -8 -6 -10 -8 -2 -2 10 2 22 -4 24s-8 -10 -8 -20 -4 -12 -8 -18 -4 -16 0 -24z" fill="#dcd8b4" stroke="#aba26c" stroke-width="2"/>
  <path d="M348 402c-8 10 -24 12 -32 4 -4 10 2 18 0 28 -2 8 6 8 8 2 2 -4 8 -6 10 2s4 12 8 10 0 -16 4 -22 6 -16 2 -24z" fill="#dcd8b4" stroke="#aba26c" stroke-width="2"/>
  <path d="M250 392q-7 10 3 20M350 392q7 10 -3 20" stroke="#a88a4e" stroke-width="6" fill="none"/>
  <path d="M258 414q0 8 4 14M342 414q0 8 -4 14M276 414v10" stroke="#fbf9e6" stroke-width="3" fill="none"/>`);
const runningNose = nose(`
  <path d="M250 400c8 12 24 14 34 4 4 14 0 22 6 30q10 8 20 0c6 -8 2 -16 6 -30 10 10 26 8 34 -4 10 16 12 30 10 44 0 16 -2 22 0 36 2 10 -8 12 -10 2 -2 -12 -2 -18 -8 -22 -8 -4 -14 4 -22 4s-12 -6 -20 -4 -8 10 -16 10 -10 -4 -14 2c-4 10 4 30 2 52 -2 18 -14 16 -14 -2s0 -30 -4 -44 -12 -18 -12 -36 2 -32 8 -42z" fill="#d9c552" stroke="#a08a2a" stroke-width="2.5"/>
  <path d="M250 420q-4 16 2 28M350 416q4 12 2 24M276 414q-2 18 6 28M264 470q4 16 2 34" stroke="#f7eeb4" stroke-width="4" fill="none"/>
  <path d="M247 392q-8 10 2 18M353 392q8 10 -2 18" stroke="#a98431" stroke-width="6" fill="none"/>`);

/** A gloved hand that has just let go of the skin at 0, 0. */
const hand = `
  <path d="M-214 -420l96 -30 118 290 -74 44z" fill="#2a64a0"/>
  <path d="M-84 -130l84 -44 12 30 -80 44z" fill="#1d4c7d"/>
  <path d="M-70 -112l74 -36c40 14 62 50 72 104 4 20 -20 26 -28 8 -8 -22 -16 -38 -30 -48 2 20 4 34 0 50 -4 18 -28 16 -28 -2 0 -16 -6 -30 -16 -40 -22 -8 -38 -20 -44 -36z" fill="#9bcbee" stroke="#4d86b4" stroke-width="6"/>
  <path d="M18 -84q-10 -14 -26 -16" stroke="#4d86b4" stroke-width="5" fill="none"/>`;

/** The skin of the neck after it was pinched. */
const pinched = (isDry: boolean) =>
  drawing(
    barn(500) +
      middle(
        `
  <path d="M-20 376C80 372 170 356 240 320S330 220 370 200l44 170c-40 60 -44 150 -34 230H-20z" fill="${coat}"/>
  <path d="M-20 376C30 375 60 372 96 367c-10 50 -50 100 -116 120z" fill="${white}"/>
  ${
    isDry
      ? `<path d="M96 376c48 -14 46 -70 52 -112 4 -22 30 -24 36 -2 8 36 14 76 60 62l-40 70z" fill="${coat}"/>
  <path d="M162 268c8 50 4 96 -20 140M182 296c8 40 10 70 -2 104" stroke="#7a6050" stroke-width="9" fill="none"/>`
      : ''
  }
  <g transform="translate(300 146) scale(.92)">${sideHead({ ears: isDry ? 16 : -10, lids: isDry ? 0.3 : 0, isSunken: isDry })}</g>
  <g transform="translate(${isDry ? '170 232' : '180 318'}) rotate(-14)">${hand}</g>`,
        12,
        72,
      ),
  );
const skinFlat = pinched(false);
const skinStands = pinched(true);

/** By their paths under assets/imgs/. Where both kinds of health check ask the same, they show the same. */
export const healthPictures: Record<string, string> = {
  'healthScorer_new/level_1/general_condition 1.jpg': attentive,
  'healthScorer_new/level_1/general_condition 2.jpg': dull,
  'healthScorer_new/level_1/respiration 1.jpg': calm,
  'healthScorer_new/level_1/excrement 1.jpg': firm,
  'healthScorer_new/level_1/excrement 2.jpg': loose,
  'healthScorer_new/level_2/general_condition 1.jpg': attentive,
  'healthScorer_new/level_2/general_condition 2.jpg': lying,
  'healthScorer_new/level_2/drinking 1.jpg': drinksAll,
  'healthScorer_new/level_2/drinking 2.jpg': drinksSome,
  'healthScorer_new/level_2/drinking 3.jpg': drinksNothing,
  'healthScorer_new/level_2/navel 1.jpg': dryNavel,
  'healthScorer_new/level_2/navel 2.jpg': thickNavel,
  'healthScorer_new/level_2/navel 3.jpg': soreNavel,
  'healthScorer_new/level_2/excrement 1.jpg': firm,
  'healthScorer_new/level_2/excrement 2.jpg': loose,
  'healthScorer_new/level_2/excrement 3.jpg': watery,
  'healthScorer_new/level_2/dehydration 1.jpg': skinFlat,
  'healthScorer_new/level_2/dehydration 3.jpg': skinStands,
  'healthScorer_new/level_2/eyes 1.jpg': clearEye,
  'healthScorer_new/level_2/eyes 2.jpg': tearyEye,
  'healthScorer_new/level_2/nose 1.jpg': cleanNose,
  'healthscorer/wellbeing_1.jpg': attentive,
  'healthscorer/wellbeing_3.png': gettingUp,
  'healthscorer/faeces_1.jpg': firm,
  'healthscorer/faeces_2.jpg': pasty,
  'healthscorer/faeces_3.jpg': loose,
  'healthscorer/faeces_4.jpg': watery,
  'healthscorer/navel_1.jpg': dryNavel,
  'healthscorer/navel_2.jpg': thickNavel,
  'healthscorer/navel_3.jpg': soreNavel,
  'healthscorer/nose_1.jpg': cleanNose,
  'healthscorer/nose_3.jpg': slimyNose,
  'healthscorer/nose_4.png': runningNose,
  'healthscorer/eyes_1.jpg': clearEye,
  'healthscorer/eyes_2.jpg': tearyEye,
  'healthscorer/eyes_3.jpg': swollenEye,
  'healthscorer/eyes_4.png': crustedEye,
};
