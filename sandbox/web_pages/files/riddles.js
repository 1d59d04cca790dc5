import './bridge.js';

const riddles = [
  ['有时落在山腰，有时挂在树梢', ['月亮', '风筝', '云'], 0],
  ['千条线，万条线，掉到水里看不见', ['面条', '雨', '头发'], 1],
  ['五个兄弟，住在一起，名字不同，高矮不齐', ['手指', '星星', '灯笼'], 0],
];
let at = 0;

function show() {
  const [riddle, answers, right] = riddles[at % riddles.length];
  document.querySelector('#riddle').textContent = riddle;
  document.querySelector('#answers').replaceChildren(
    ...answers.map((answer, index) => {
      const button = document.createElement('button');
      button.className = 'button';
      button.textContent = answer;
      button.onclick = () => {
        if (index !== right) button.textContent = `${answer}？再想想`;
        else {
          at++;
          show();
        }
      };
      return button;
    }),
  );
}

show();
