/** The badge colours from each grade upwards, top to bottom. */
const looks = [
  [200, '#92a7fc, #5f56f3'],
  [150, '#ff7897, #e93434'],
  [130, '#61daf7, #2180d3'],
  [100, '#4af0bf, #16b7ad'],
  [50, '#6bf67f, #26c963'],
  [0, '#ffc771, #ff6b13'],
] as const;

export function gradeBackground(grade: number): string {
  const [, colors] = looks.find(([from]) => grade >= from) ?? looks[looks.length - 1]!;
  return `linear-gradient(${colors})`;
}
