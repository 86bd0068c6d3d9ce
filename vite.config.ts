import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { loadEnv } from 'vite'
import { defineConfig } from 'vitest/config'

export default defineConfig(({ mode }) => {
  const phone = mode === 'mobile'
  const { VITE_BUILD_TARGET: shell, VITE_BASE_PATH: path = '' } = loadEnv(mode, import.meta.dirname)
  return {
    plugins: [vue()],
    // Shells load the page from a scheme of their own, where only relative addresses resolve.
    base: shell ? './' : path.replace(/\/?$/, '/'),
    resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
    build: { outDir: phone ? 'dist-mobile' : 'dist', emptyOutDir: true, target: 'es2022' },
    test: {
      environment: 'happy-dom',
      include: ['src/**/*.test.ts', 'gateway/**/*.test.ts'],
      // What a passing test prints would bury the one that fails.
      silent: 'passed-only',
      restoreMocks: true,
      // Passwords are hashed for real, which takes a busy machine its time.
      testTimeout: 20_000,
      unstubGlobals: true,
    },
  }
})
