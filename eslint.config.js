import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import tseslint from 'typescript-eslint'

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
      'vue/no-v-html': 'error',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/component-api-style': ['error', ['script-setup']],
    },
  },
  {
    // The core knows the features only where the application is put together.
    files: ['src/core/**'],
    ignores: [
      'src/core/App.vue',
      'src/core/main.ts',
      'src/core/router.ts',
      'src/core/layouts/**',
      'src/core/services/pollingCoordinator.ts',
      '**/*.test.ts',
    ],
    rules: {
      'no-restricted-imports': ['error', { patterns: ['@/features/*', '**/features/*'] }],
    },
  },
  prettier,
)
