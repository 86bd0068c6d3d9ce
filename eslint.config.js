import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import tseslint from 'typescript-eslint'

/**
 * The features' floors, from the ground up. A feature stands on those above it in this list; what
 * it shows in one of them goes in through a slot or a table where the application is put together.
 */
const FLOORS = [
  'ui',
  'legal',
  'metrics',
  'accounts',
  'auth',
  'market-data',
  'assistant',
  'charting',
  'drawing',
  'news',
  'trading',
  'brokers',
  'optimizer',
  'strategy',
  'backtesting',
  'signals',
  'auto-trading',
  'trades',
  'predictions',
  'analysis',
  'dashboard',
  'settings',
  'diagnostics',
  'mobile',
]

export default tseslint.config(
  { ignores: ['dist', 'dist-mobile', '.gateway', 'test-results', 'playwright-report'] },
  ...tseslint.configs.recommendedTypeChecked,
  ...vue.configs['flat/recommended'],
  {
    languageOptions: {
      globals: { ...globals.browser, ...globals.node },
      parserOptions: {
        parser: tseslint.parser,
        project: ['./tsconfig.json', './tsconfig.node.json'],
        extraFileExtensions: ['.vue'],
      },
    },
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      '@typescript-eslint/consistent-type-imports': ['error', { disallowTypeAnnotations: false }],
      'vue/multi-word-component-names': 'off',
      // Types say already that a property may be missing.
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/component-api-style': ['error', ['script-setup']],
    },
  },
  {
    // The linter can't see what another component exposes; the type checker can.
    files: ['**/*.vue'],
    rules: {
      '@typescript-eslint/no-unsafe-argument': 'off',
      '@typescript-eslint/no-unsafe-assignment': 'off',
      '@typescript-eslint/no-unsafe-call': 'off',
      '@typescript-eslint/no-unsafe-member-access': 'off',
      '@typescript-eslint/no-unsafe-return': 'off',
    },
  },
  {
    // Spies are handed around without their object.
    files: ['**/*.test.ts'],
    rules: { '@typescript-eslint/unbound-method': 'off' },
  },
  {
    // The core knows the features only where the application is put together.
    files: ['src/core/**'],
    ignores: [
      'src/core/App.vue',
      'src/core/main.ts',
      'src/core/router.ts',
      'src/core/chartLayers.ts',
      'src/core/layouts/**',
      'src/core/services/pollingCoordinator.ts',
      '**/*.test.ts',
    ],
    rules: {
      'no-restricted-imports': ['error', { patterns: ['@/features/*', '**/features/*'] }],
    },
  },
  ...FLOORS.map((feature, floor) => ({
    files: [`src/features/${feature}/**`],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        { patterns: FLOORS.slice(floor + 1).map((higher) => `**/features/${higher}/**`) },
      ],
    },
  })),
  prettier,
)
