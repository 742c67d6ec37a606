// The questions that make a new character.

const BUDGET = { '8': 0, '9': 1, '10': 2, '11': 3, '12': 4, '13': 5, '14': 7, '15': 9 }

export function builder(): Record<string, unknown> {
  return {
    steps: [
      {
        type: 'choice',
        title: 'Choose a class',
        field: 'class',
        blurb: 'description',
        show: [
          { prop: 'hitDie', label: 'Hit die', prefix: 'd' },
          { prop: 'primary', label: 'Needs' },
          { prop: 'magic', label: 'Casts with' },
          { prop: 'begins', label: 'Starts with' },
        ],
      },
      {
        type: 'choice',
        title: 'Choose a species',
        field: 'lineage',
        blurb: 'description',
        show: [
          { prop: 'speed', label: 'Speed', suffix: ' ft' },
          { prop: 'sight', label: 'Darkvision', suffix: ' ft' },
        ],
      },
      {
        type: 'choice',
        title: 'Choose a background',
        field: 'background',
        blurb: 'description',
        show: [
          { prop: 'scores', label: 'Raises' },
          { prop: 'trained', label: 'Skills' },
          { prop: 'feat', label: 'Feat' },
          { prop: 'tool', label: 'Tool' },
        ],
      },
      {
        type: 'abilities',
        title: 'Set your ability scores',
        standardArray: [15, 14, 13, 12, 10, 8],
        pointBuy: { budget: 27, min: 8, max: 15, cost: BUDGET },
        roll: {
          formula: '4d6kh3',
          count: 6,
          tab: 'Roll the dice',
          explain: 'Six times, four dice each; the lowest of the four is dropped.',
          label: 'Ability scores',
        },
        bonus: {
          from: 'background.abilities',
          patterns: [
            [2, 1],
            [1, 1, 1],
          ],
          text: 'Your background raises these abilities.',
          max: 20,
        },
      },
      {
        type: 'skills',
        title: 'Choose your skills',
        grant: 'background.skills',
        from: 'class.skills',
        count: 'class.skillCount',
        grantText: 'From your background',
        chooseText: 'From your class',
      },
      { type: 'finish', title: 'Name your character', fields: ['alignment'] },
    ],
  }
}
