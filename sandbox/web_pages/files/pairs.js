const words = [...'灯月风船鱼花星茶'];
const told = document.querySelector('#told');
const count = document.querySelector('#count');
const lanterns = document.querySelector('#lanterns');
let open = [];
let turns = 0;

const light = (lantern, word) => {
  lantern.textContent = word;
  lantern.classList.toggle('lit', word !== '');
};

function turn(lantern, word) {
  if (lantern.textContent || open.length === 2) return;
  light(lantern, word);
  open.push(lantern);
  if (open.length < 2) return;
  count.textContent = `翻了${++turns}次`;
  const [one, other] = open;
  if (one.textContent === other.textContent) open = [];
  else {
    setTimeout(() => {
      for (const shut of open) light(shut, '');
      open = [];
    }, 700);
  }
  if (lanterns.querySelectorAll('.lit').length === 2 * words.length) told.textContent = '全部点亮了！';
}

const shuffled = [...words, ...words]
  .map((word) => ({ word, place: Math.random() }))
  .sort((one, next) => one.place - next.place);
lanterns.append(
  ...shuffled.map(({ word }, at) => {
    const lantern = document.createElement('button');
    lantern.ariaLabel = `第${at + 1}盏灯笼`;
    lantern.onclick = () => turn(lantern, word);
    return lantern;
  }),
);
count.textContent = '每次翻两盏';
