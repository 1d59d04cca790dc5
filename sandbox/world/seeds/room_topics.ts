/** Topics that several rooms share, with the indexes of these rooms. */
export const roomTopics: readonly { readonly id: number; readonly name: string; readonly rooms: number[] }[] =
  [
    { id: 1, name: '夜里有人', rooms: [0, 1, 7] },
    { id: 2, name: '桂月灯会', rooms: [4] },
    { id: 3, name: '手上的活计', rooms: [5, 8] },
  ];
