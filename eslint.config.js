import eslint from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import tseslint from 'typescript-eslint';
import layers from './scripts/layers.ts';

/** The compiler checks the names of plain fields, and not of those that are spread. */
const wrappedFields = {
  selector: 'ObjectExpression > SpreadElement > ObjectExpression',
  message: 'Write these as plain fields: the compiler misses their slips of the pen.',
};

export default defineConfig(
  { ignores: ['dist*/', 'generated/', '.angular/', 'test-results/'] },
  { linterOptions: { reportUnusedDisableDirectives: 'error' } },
  eslint.configs.recommended,
  {
    files: ['**/*.js'],
    languageOptions: {
      globals: {
        console: 'readonly',
        process: 'readonly',
        setInterval: 'readonly',
        URL: 'readonly',
      },
    },
  },
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.recommendedTypeChecked],
    languageOptions: {
      parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname },
    },
    rules: {
      '@typescript-eslint/consistent-type-imports': 'error',
      '@typescript-eslint/no-import-type-side-effects': 'error',
      '@typescript-eslint/no-non-null-assertion': 'error',
      '@typescript-eslint/restrict-template-expressions': ['error', { allowNumber: true }],
      'no-restricted-syntax': ['error', wrappedFields],
    },
  },
  {
    // What it measures is installed only for that.
    files: ['scripts/bench/rivals/**/*.ts'],
    extends: [tseslint.configs.disableTypeChecked],
  },
  {
    files: ['{src,farm}/**/*.ts'],
    ignores: ['**/*.test.ts', 'src/app/testing/**'],
    plugins: { layers },
    rules: { 'layers/imports': 'error', 'layers/construction': 'error' },
  },
  {
    // Node runs these files directly: it removes the types and can do no more than that.
    files: ['{farm,scripts}/**/*.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        wrappedFields,
        'TSEnumDeclaration',
        'TSParameterProperty',
        'TSModuleDeclaration[declare!=true]',
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-selector': [
        'error',
        [
          { type: 'element', prefix: ['app', 'life-id', 'sop'], style: 'kebab-case' },
          { type: 'attribute', prefix: ['app', 'life-id'], style: 'camelCase' },
        ],
      ],
      // Dialog bodies end themselves with an output named `close`.
      '@angular-eslint/no-output-native': 'off',
      '@angular-eslint/no-uncalled-signals': 'error',
      '@angular-eslint/prefer-output-readonly': 'error',
      '@angular-eslint/prefer-signals': 'error',
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: {
      '@angular-eslint/template/button-has-type': 'error',
      '@angular-eslint/template/elements-content': ['error', { allowList: ['appIconButton'] }],
      '@angular-eslint/template/label-has-associated-control': [
        'error',
        { controlComponents: ['app-input', 'app-input-two-way-databinding'] },
      ],
      '@angular-eslint/template/no-any': 'error',
      // A strict content policy ignores them.
      '@angular-eslint/template/no-inline-styles': [
        'error',
        { allowNgStyle: true, allowBindToStyle: true },
      ],
      '@angular-eslint/template/no-non-null-assertion': 'error',
      '@angular-eslint/template/no-positive-tabindex': 'error',
    },
  },
);
