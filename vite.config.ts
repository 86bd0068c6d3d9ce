import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

export default defineConfig(({ mode }) => {
  const phone = mode === 'mobile'
  return {
    plugins: [vue()],
    // The phone shell loads the page from its own scheme, where only relative addresses resolve.
    base: phone ? './' : '/',
    resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
    build: { outDir: phone ? 'dist-mobile' : 'dist', emptyOutDir: true, target: 'es2022' },
    test: {
      environment: 'happy-dom',
      include: ['src/**/*.test.ts', 'gateway/**/*.test.ts'],
      restoreMocks: true,
      unstubGlobals: true,
    },
  }
})
